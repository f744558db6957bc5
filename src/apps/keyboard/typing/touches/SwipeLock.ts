import type { SwipeInfoActions } from "../../shell/swipeInfo";

const DELAY = 200;

/** Holds the keyboard's page in place while fingers stay on keys. A quick swipe still turns it. */
export class SwipeLock {
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isTaken = false;

  constructor(private readonly swipe: SwipeInfoActions) {}

  takeSoon(): void {
    if (!this.#isTaken) this.#timer ??= setTimeout(() => this.take(), DELAY);
  }

  take(): void {
    if (this.#isTaken) return;
    this.#isTaken = true;
    this.swipe.lockSwipe();
  }

  release(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    if (this.#isTaken) this.swipe.unlockSwipe();
    this.#isTaken = false;
  }
}
