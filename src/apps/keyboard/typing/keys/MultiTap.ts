import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import type { InputMethodInfoState } from "../inputMethodInfo";
import { getInputMethodKeyValue, type InputKey } from "./InputKey";
import { buildTapSequence, replaceTypedCharacter } from "./lastCharacter";
import { getCharacterWriter, type KeyAction } from "./resolveKey";

/** From the end of one tap to the beginning of the next. */
const CONSECUTIVE_TAP_WINDOW_MS = 500;

interface TapRecord {
  value: string;
  viewMode: string;
  /** In what the key walks through. */
  index: number;
  typedAt: number;
  /** Of the text, before this tap's own. */
  editCount: number;
}

/** Quick taps on one key walk through its flick set. */
export class MultiTap {
  #lastTap: TapRecord | null = null;

  /** Turns the character that the tap before has typed into the next one. */
  handleTap(
    infoState: InputMethodInfoState,
    key: InputKey,
    pressedAt: number,
  ): KeyAction | undefined {
    const lastTap = this.#lastTap;
    this.#lastTap = null;
    const { viewMode, shiftState, method } = infoState;
    const layoutView = infoState.getLayoutView();
    if (!method.behaviors.enableConsecutiveTap || !("flickPress" in layoutView)) return;
    const value = getInputMethodKeyValue(key, shiftState);
    const flicks = key.type === "character" ? layoutView.flickPress?.[value] : undefined;
    const sequence = flicks ? buildTapSequence(flicks) : [];
    if (sequence.length === 0) return;
    const { editCount } = keyboardInputService;
    const isConsecutiveTap =
      lastTap?.value === value &&
      lastTap.viewMode === viewMode &&
      // Else something other than that tap stands before the caret now.
      editCount === lastTap.editCount + 1 &&
      pressedAt - lastTap.typedAt <= CONSECUTIVE_TAP_WINDOW_MS;
    const index = isConsecutiveTap ? (lastTap.index + 1) % sequence.length : 0;
    const character = sequence[index] as string;
    this.#lastTap = { value, viewMode, index, typedAt: performance.now(), editCount };
    const typedCharacter = isConsecutiveTap && sequence[lastTap.index];
    return typedCharacter
      ? () => replaceTypedCharacter(typedCharacter, character, getCharacterWriter(viewMode))
      : undefined;
  }

  reset(): void {
    this.#lastTap = null;
  }
}
