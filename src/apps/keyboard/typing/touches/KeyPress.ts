import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";

/** What a finger does with the key on which it went down. Each hold ends by one of the last three. */
export interface KeyPress {
  move?(touch: NativeTouch): void;
  /**
   * A timer has made more of the press than a tap. On a busy phone it may come before a
   * lift that has been waiting: then only the finger's own time tells what was meant.
   */
  isLongPress?(): boolean;
  /** After so many milliseconds by the finger's own time, where that is known. */
  release(durationMs?: number): void;
  /** The next finger presses a key: this one is typed as it is, whatever has opened over it. */
  releaseEarly?(): void;
  /** Nothing is typed. */
  cancel?(): void;
}
