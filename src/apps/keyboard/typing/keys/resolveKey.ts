import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { inputMethodEngineService as engine } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { HostCaret } from "../../../../keyboard-engine/host/HostCaret";
import type { InputMethodInfoState } from "../inputMethodInfo";
import { getInputMethodKeyValue, type InputKey, toInputKey } from "./InputKey";
import { rotateLastCharacter, toggleLastCharacterCase } from "./lastCharacter";

/**
 * Change of the text that a key press causes. It may have to wait for the edits of earlier keys.
 */
export type KeyAction = () => Promise<unknown>;

/**
 * Determines what a key does, at the moment when the finger lifts. Shift and the view change at
 * once, because the next key press depends on them. Only whether the user is composing a word is
 * checked when the returned action runs, because earlier letters may still be waiting in the queue.
 */
export function resolveKey(infoState: InputMethodInfoState, key: InputKey): KeyAction | null {
  const plainAction = resolvePlainKey(infoState, key);
  if (!key.compositionOverride) return plainAction;
  const composingAction = resolvePlainKey(infoState, toInputKey(key.compositionOverride));
  return async () => (isComposing() ? composingAction : plainAction)?.();
}

/**
 * Returns null if the key doesn't change the text. Since `undefined` isn't allowed, TypeScript
 * reports an error if a key type has no case here.
 */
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
    // A spacer passes its touches on to another key, and `ComposerPanel` handles its own.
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

/**
 * Determines what a character from a long-press menu or a flick does. If it is defined as a plain
 * string, it is typed as displayed, with or without shift.
 */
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

/**
 * Returns the function that types a character of this view. Only letters are composed, all other
 * characters are inserted directly.
 */
export const getCharacterWriter = (viewMode: string) =>
  viewMode === "alpha" ? (character: string) => engine.processChar(character) : insertDirectly;

const isComposing = () => useInputMethodEngineState.getState().isComposing;

/**
 * Inserts a text without composing it. A word that the user is composing is first committed as
 * typed.
 */
export async function insertDirectly(text: string): Promise<void> {
  // No `await` unless it is necessary: it would let React render before the text is inserted.
  if (isComposing()) await engine.confirmComposition();
  await engine.commitText(text);
}
