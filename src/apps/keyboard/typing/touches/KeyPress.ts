import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";

/**
 * Press of a key, candidate, syllable or symbol. It ends with a call of `release`, `releaseEarly`
 * or `cancel`.
 */
export interface KeyPress {
  move?(touch: NativeTouch): void;
  /**
   * Whether the long-press timer has fired. On a busy device, it may fire before a touch-up event
   * that is already in the queue. Then the timestamps of the touch events decide whether this was a
   * tap.
   */
  isLongPress?(): boolean;
  /**
   * Called when the finger lifts. `durationMs` is the length of the touch by the timestamps of its
   * events, if it is known.
   */
  release(durationMs?: number): void;
  /**
   * Called when another finger presses a key before this one lifts. The key is typed as for a tap,
   * even if its long-press menu is open. By default, `release` is called instead.
   */
  releaseEarly?(): void;
  /** Ends the press without typing anything. */
  cancel?(): void;
}
