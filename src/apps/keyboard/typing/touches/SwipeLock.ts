import type { SwipeInfoActions } from "../../shell/swipeInfo";

const LOCK_DELAY_MS = 200;

/**
 * Prevents page changes while fingers rest on keys. A quick swipe still changes the page. Whether a
 * swipe is quick depends on the timestamps of its events, which a busy device may deliver much
 * later.
 */
export class SwipeLock {
  #pressedAt: number | undefined;
  #isLocked = false;

  constructor(private readonly swipeActions: SwipeInfoActions) {}

  /**
   * Locks the page when a finger moves after the first finger has been down for `LOCK_DELAY_MS`.
   */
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
