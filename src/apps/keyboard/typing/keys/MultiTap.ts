import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import type { InputMethodInfoState } from "../inputMethodInfo";
import { getInputMethodKeyValue, type InputKey } from "./InputKey";
import { buildTapSequence, replaceTypedCharacter } from "./lastCharacter";
import { getCharacterInserter, type KeyAction } from "./resolveKey";

/**
 * Maximum time between releasing a key and pressing it again. After a longer pause, the next tap
 * types a new character.
 */
const CONSECUTIVE_TAP_WINDOW_MS = 500;

interface TapRecord {
  value: string;
  viewMode: string;
  /** Index of the typed character in the key's multi-tap sequence. */
  index: number;
  typedAt: number;
  /** Value of `keyboardInputService.editCount` before the edit of this tap. */
  editCount: number;
}

/**
 * Handles keys with several characters. Each further quick tap replaces the typed character with
 * the key's next one.
 */
export class MultiTap {
  #lastTap: TapRecord | null = null;

  /**
   * Returns an action that replaces the character of the previous tap with the key's next one, or
   * undefined if this tap types a new character.
   */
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
      // Cycle only if nothing else has edited the text since the last tap.
      editCount === lastTap.editCount + 1 &&
      pressedAt - lastTap.typedAt <= CONSECUTIVE_TAP_WINDOW_MS;
    const index = isConsecutiveTap ? (lastTap.index + 1) % sequence.length : 0;
    const character = sequence[index] as string;
    this.#lastTap = { value, viewMode, index, typedAt: performance.now(), editCount };
    const typedCharacter = isConsecutiveTap && sequence[lastTap.index];
    return typedCharacter
      ? () => replaceTypedCharacter(typedCharacter, character, getCharacterInserter(viewMode))
      : undefined;
  }

  forgetLastTap(): void {
    this.#lastTap = null;
  }
}
