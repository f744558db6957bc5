import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { inputMethodEngineService as engine } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { HostCaret } from "../../../../keyboard-engine/host/HostCaret";
import type { InputMethodInfoState } from "../inputMethodInfo";
import { getInputMethodKeyValue, type InputKey, toInputKey } from "./InputKey";
import { rotateLastCharacter, toggleLastCharacterCase } from "./lastCharacter";

/** What a key does to the text, which may have to wait for the keys before it. */
export type KeyAction = () => Promise<unknown>;

/**
 * Settles what a key means now that the finger has lifted: the next key finds
 * shift and view as this one leaves them. Only whether something is being composed
 * shows when its turn comes, since letters before it may still be on their way.
 */
export function resolveKey(infoState: InputMethodInfoState, key: InputKey): KeyAction | null {
  const plainAction = resolvePlainKey(infoState, key);
  if (!key.compositionOverride) return plainAction;
  const composingAction = resolvePlainKey(infoState, toInputKey(key.compositionOverride));
  return async () => (isComposing() ? composingAction : plainAction)?.();
}

/** Null for nothing, which has to be said: a kind of key without an answer does not compile. */
function resolvePlainKey(infoState: InputMethodInfoState, key: InputKey): KeyAction | null {
  switch (key.type) {
    case "character":
      return resolveCharacterKey(infoState, key);
    case "space":
      return () => engine.processSpace();
    case "return":
      return () => engine.processReturn();
    case "backspace":
      return () => engine.processBackspace();
    case "shift":
      infoState.toggleShift();
      return null;
    case "switchView":
      infoState.setViewMode(key.value);
      return null;
    case "newline":
      return () => (isComposing() ? engine.processEscape() : insertDirectly("\n"));
    case "cursorRight":
      return async () => {
        if (isComposing()) await engine.confirmComposition();
        await new HostCaret().moveBy(1);
      };
    case "rotateClockwise":
    case "rotateCounterClockwise": {
      const layoutView = infoState.getLayoutView();
      const flickPress = "flickPress" in layoutView ? layoutView.flickPress : undefined;
      return () => rotateLastCharacter(key.type === "rotateClockwise", flickPress);
    }
    case "toggleCase":
      return toggleLastCharacterCase;
    case "keyCode":
      return () => engine.processKeyCode(Number(key.value));
    // The one hands its touches on, the other takes its own.
    case "spacer":
    case "composerPanel":
      return null;
  }
}

function resolveCharacterKey(infoState: InputMethodInfoState, key: InputKey): KeyAction {
  const { directInsert, directInsertWhenUppercase } = key.props ?? {};
  if (directInsert) return () => insertDirectly(key.value);
  const { shiftState, viewMode } = infoState;
  const value = getInputMethodKeyValue(key, shiftState);
  infoState.autoLowerShift();
  const shouldInsertDirectly = directInsertWhenUppercase && shiftState !== "off";
  return () => (shouldInsertDirectly ? insertDirectly : getCharacterWriter(viewMode))(value);
}

/** A text is typed as it was shown, whatever the shift state. */
export function resolveVariant(infoState: InputMethodInfoState, variant: KeyDefinition): KeyAction {
  const {
    value = "",
    uppercaseValue,
    props,
  } = typeof variant === "string" ? { value: variant } : variant;
  if (props?.directInsert) return () => insertDirectly(value);
  const text = infoState.shiftState === "off" ? value : (uppercaseValue ?? value);
  infoState.autoLowerShift();
  return infoState.getLayoutView().longPressVariantUsesRime
    ? () => engine.processChar(text)
    : () => insertDirectly(text);
}

/** Only letters are composed. */
export const getCharacterWriter = (viewMode: string) =>
  viewMode === "alpha" ? (character: string) => engine.processChar(character) : insertDirectly;

const isComposing = () => useInputMethodEngineState.getState().isComposing;

/** Whatever is being composed stays as it stands. */
export async function insertDirectly(text: string): Promise<void> {
  // Without it no task may come before the text: the next picture would hold it back.
  if (isComposing()) await engine.confirmComposition();
  await engine.commitText(text);
}
