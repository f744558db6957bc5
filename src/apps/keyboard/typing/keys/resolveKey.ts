import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { inputMethodEngineService as engine } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { CaretWalk } from "../../../../keyboard-engine/host/CaretWalk";
import type { InputMethodInfo } from "../inputMethodInfo";
import { getInputMethodKeyValue, type InputKey, toInputKey } from "./InputKey";
import { rotateLastCharacter, toggleLastCase } from "./lastCharacter";

/** What a key does to the text, which may have to wait for the keys before it. */
export type KeyEffect = () => Promise<unknown>;

/**
 * Settles what a key means now that the finger has lifted: the next key finds
 * shift and view as this one leaves them. Only whether something is being composed
 * shows when its turn comes, since letters before it may still be on their way.
 */
export function resolveKey(info: InputMethodInfo, key: InputKey): KeyEffect | null {
  const effect = settlePlainKey(info, key);
  if (!key.compositionOverride) return effect;
  const whileComposing = settlePlainKey(info, toInputKey(key.compositionOverride));
  return async () => (isComposing() ? whileComposing : effect)?.();
}

/** Null for nothing, which has to be said: a kind of key without an answer does not compile. */
function settlePlainKey(info: InputMethodInfo, key: InputKey): KeyEffect | null {
  switch (key.type) {
    case "character":
      return settleCharacter(info, key);
    case "space":
      return () => engine.processSpace();
    case "return":
      return () => engine.processReturn();
    case "backspace":
      return () => engine.processBackspace();
    case "shift":
      info.toggleShift();
      return null;
    case "switchView":
      info.setViewMode(key.value);
      return null;
    case "newline":
      return () => (isComposing() ? engine.processEscape() : insertDirectly("\n"));
    case "cursorRight":
      return async () => {
        if (isComposing()) await engine.confirmComposition();
        await new CaretWalk().move(1);
      };
    case "rotateClockwise":
    case "rotateCounterClockwise": {
      const view = info.getView();
      const flickPress = "flickPress" in view ? view.flickPress : undefined;
      return () => rotateLastCharacter(key.type === "rotateClockwise", flickPress);
    }
    case "toggleCase":
      return toggleLastCase;
    case "keyCode":
      return () => engine.processKeyCode(Number(key.value));
    // The one hands its touches on, the other takes its own.
    case "spacer":
    case "composerPanel":
      return null;
  }
}

function settleCharacter(info: InputMethodInfo, key: InputKey): KeyEffect {
  const { directInsert, directInsertWhenUppercase } = key.props ?? {};
  if (directInsert) return () => insertDirectly(key.value);
  const { shiftState, viewMode } = info;
  const value = getInputMethodKeyValue(key, shiftState);
  info.autoLowerShift();
  const isBeside = directInsertWhenUppercase && shiftState !== "off";
  return () => (isBeside ? insertDirectly : writerFor(viewMode))(value);
}

/** A text is typed as it was shown, whatever the shift state. */
export function resolveVariant(info: InputMethodInfo, variant: KeyDefinition): KeyEffect {
  const {
    value = "",
    uppercaseValue,
    props,
  } = typeof variant === "string" ? { value: variant } : variant;
  if (props?.directInsert) return () => insertDirectly(value);
  const chosen = info.shiftState === "off" ? value : (uppercaseValue ?? value);
  info.autoLowerShift();
  return info.getView().longPressVariantUsesRime
    ? () => engine.processChar(chosen)
    : () => insertDirectly(chosen);
}

/** Only letters are composed. */
export const writerFor = (viewMode: string) =>
  viewMode === "alpha" ? (character: string) => engine.processChar(character) : insertDirectly;

const isComposing = () => useInputMethodEngineState.getState().isComposing;

/** Whatever is being composed stays as it stands. */
export async function insertDirectly(text: string): Promise<void> {
  // Without it no task may come before the text: the next picture would hold it back.
  if (isComposing()) await engine.confirmComposition();
  await engine.commitText(text);
}
