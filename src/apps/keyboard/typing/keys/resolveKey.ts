import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { inputMethodEngineService as engine } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { HostCaret } from "../../../../keyboard-engine/host/HostCaret";
import type { InputMethodInfoState } from "../inputMethodInfo";
import { getInputMethodKeyValue, type InputKey, toInputKey } from "./InputKey";
import { rotateLastCharacter, toggleLastCharacterCase } from "./lastCharacter";

/** Edit that a key press causes. It runs after the edits of earlier key presses. */
export type KeyAction = () => Promise<unknown>;

/**
 * Determines what a key does. Called when the key press ends, because the finger lifts or another
 * finger presses a key. Shift and the view change immediately, because the next key press depends
 * on them. The returned action changes the text later. Only then does it check whether the user is
 * composing a word, because earlier letters may still be in the queue.
 */
export function resolveKey(infoState: InputMethodInfoState, key: InputKey): KeyAction | null {
  const plainAction = resolvePlainKey(infoState, key);
  if (!key.compositionOverride) return plainAction;
  const composingAction = resolvePlainKey(infoState, toInputKey(key.compositionOverride));
  return async () => (isComposing() ? composingAction : plainAction)?.();
}

/**
 * Returns null if the key doesn't change the text. The return type excludes `undefined`, so
 * TypeScript reports an error if a key type has no case here.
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
      return () => (isComposing() ? engine.processEscape() : insertTextWithoutComposing("\n"));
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
    // Spacers ignore touches or forward them to another key, and `ComposerPanel` handles its own
    // touches.
    case "spacer":
    case "composerPanel":
      return null;
  }
}

function resolveCharacterKey(infoState: InputMethodInfoState, key: InputKey): KeyAction {
  const { directInsert, directInsertWhenUppercase } = key.props ?? {};
  if (directInsert) return () => insertTextWithoutComposing(key.value);
  const { shiftState, viewMode } = infoState;
  const value = getInputMethodKeyValue(key, shiftState);
  infoState.autoLowerShift();
  const shouldInsertDirectly = directInsertWhenUppercase && shiftState !== "off";
  return () =>
    (shouldInsertDirectly ? insertTextWithoutComposing : getCharacterInserter(viewMode))(value);
}

/**
 * Determines what a character from a long-press menu or a flick does. A character that is defined
 * as a plain string is typed as displayed, regardless of shift.
 */
export function resolveVariant(infoState: InputMethodInfoState, variant: KeyDefinition): KeyAction {
  const {
    value = "",
    uppercaseValue,
    props,
  } = typeof variant === "string" ? { value: variant } : variant;
  if (props?.directInsert) return () => insertTextWithoutComposing(value);
  const text = infoState.shiftState === "off" ? value : (uppercaseValue ?? value);
  infoState.autoLowerShift();
  return infoState.getLayoutView().longPressVariantUsesRime
    ? () => engine.processChar(text)
    : () => insertTextWithoutComposing(text);
}

/**
 * Returns the function that types a character in this view. In the letter view, the composition
 * engine processes the characters. In all other views, they are inserted directly.
 */
export const getCharacterInserter = (viewMode: string) =>
  viewMode === "alpha"
    ? (character: string) => engine.processChar(character)
    : insertTextWithoutComposing;

const isComposing = () => useInputMethodEngineState.getState().isComposing;

/**
 * Inserts text without composing it. If the user is composing a word, first commits the typed
 * letters unchanged.
 */
export async function insertTextWithoutComposing(text: string): Promise<void> {
  // Await only if necessary, because any `await` lets React render before the text is inserted.
  if (isComposing()) await engine.confirmComposition();
  await engine.commitText(text);
}
