import type { InputMethodInfo } from "../inputMethodInfo";
import { getInputMethodKeyValue, type InputKey } from "./InputKey";
import { buildTapSequence } from "./lastCharacter";

/** From the end of one tap to the beginning of the next. */
const CONSECUTIVE_TAP_WINDOW_MS = 500;

/** Quick taps on one key walk through its flick set. */
export class MultiTap {
  #last: { value: string; viewMode: string; index: number; at: number } | null = null;

  /** What takes the place of the character that the tap before has typed. */
  tap(info: InputMethodInfo, key: InputKey, pressedAt: number): string | undefined {
    const last = this.#last;
    this.#last = null;
    const { viewMode, shiftState, method } = info;
    const view = info.getView();
    if (!method.behaviors.enableConsecutiveTap || !("flickPress" in view)) return;
    const value = getInputMethodKeyValue(key, shiftState);
    const flicks = key.type === "character" ? view.flickPress?.[value] : undefined;
    const sequence = flicks ? buildTapSequence(flicks) : [];
    if (sequence.length === 0) return;
    const isNext =
      last?.value === value &&
      last.viewMode === viewMode &&
      pressedAt - last.at <= CONSECUTIVE_TAP_WINDOW_MS;
    const index = isNext ? (last.index + 1) % sequence.length : 0;
    this.#last = { value, viewMode, index, at: Date.now() };
    return isNext ? sequence[index] : undefined;
  }

  end(): void {
    this.#last = null;
  }
}
