import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";

/**
 * Press of a key, candidate, syllable or symbol. It ends when `release`, `releaseEarly` or `cancel`
 * is called.
 */
export interface KeyPress {
  move?(touch: NativeTouch): void;
  /**
   * Whether the long-press timer has fired. On a busy device, the timer may fire although a
   * touch-up event is already in the queue. In this case, the timestamps of the touch events
   * determine whether this was a tap.
   */
  isLongPress?(): boolean;
  /**
   * Called when the finger lifts. `durationMs` is based on the timestamps of the touch events, and
   * is undefined if they are unknown.
   */
  release(durationMs?: number): void;
  /**
   * Called when another finger presses a key before this finger lifts. Types the same character as
   * a tap, even if a long press has opened a menu or flick cross. A quick swipe still types its own
   * character. If this method is missing, `release` is called instead.
   */
  releaseEarly?(): void;
  /** Ends the press without typing anything. */
  cancel?(): void;
}
