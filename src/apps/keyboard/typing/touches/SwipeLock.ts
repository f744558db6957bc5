import type { SwipeInfoActions } from "../../shell/swipeInfo";

const LOCK_DELAY_MS = 200;

/**
 * Holds the keyboard's page in place while fingers stay on keys. A quick swipe still turns
 * it, by the finger's own time: a busy phone may hear of the movement much later.
 */
export class SwipeLock {
  #pressedAt: number | undefined;
  #isLocked = false;

  constructor(private readonly swipeActions: SwipeInfoActions) {}

  /** Once the first finger has been down for a while. */
  lockAfterDelay(pressedAt?: number): void {
    this.#pressedAt ??= pressedAt;
  }

  handleTouchMove(movedAt = 0): void {
    if (movedAt - (this.#pressedAt ?? movedAt) >= LOCK_DELAY_MS) this.lock();
  }

  lock(): void {
    if (this.#isLocked) return;
    this.#isLocked = true;
    this.swipeActions.lockSwipe();
  }

  unlock(): void {
    this.#pressedAt = undefined;
    if (this.#isLocked) this.swipeActions.unlockSwipe();
    this.#isLocked = false;
  }
}
