import type { NativeTouch } from "../../../../foundation/native/KeyboardServiceModule";

/** What a finger does with the key on which it went down. Each hold ends by one of the last three. */
export interface KeyHold {
  move?(touch: NativeTouch): void;
  lift(): void;
  /** The next finger presses a key: this one is typed as it is, whatever has opened over it. */
  giveWay?(): void;
  /** Nothing is typed. */
  cancel?(): void;
}
