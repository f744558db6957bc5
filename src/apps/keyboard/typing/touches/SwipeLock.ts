import type { SwipeInfoActions } from "../../shell/swipeInfo";

const DELAY = 200;

/**
 * Holds the keyboard's page in place while fingers stay on keys. A quick swipe still turns
 * it, by the finger's own time: a busy phone may hear of the movement much later.
 */
export class SwipeLock {
  #pressedAt: number | undefined;
  #isTaken = false;

  constructor(private readonly swipe: SwipeInfoActions) {}

  /** Once the first finger has been down for a while. */
  takeLater(pressedAt?: number): void {
    this.#pressedAt ??= pressedAt;
  }

  moved(at = 0): void {
    if (at - (this.#pressedAt ?? at) >= DELAY) this.take();
  }

  take(): void {
    if (this.#isTaken) return;
    this.#isTaken = true;
    this.swipe.lockSwipe();
  }

  release(): void {
    this.#pressedAt = undefined;
    if (this.#isTaken) this.swipe.unlockSwipe();
    this.#isTaken = false;
  }
}
