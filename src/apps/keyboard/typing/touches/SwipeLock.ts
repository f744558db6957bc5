import type { SwipeInfoActions } from "../../shell/swipeInfo";

const LOCK_DELAY_MS = 200;

/**
 * Blocks page swipes while fingers rest on keys. A quick swipe still changes the page. Whether a
 * swipe is quick depends on the timestamps of its events, because a busy device may deliver them
 * late.
 */
export class SwipeLock {
  #pressedAt: number | undefined;
  #isLocked = false;

  constructor(private readonly swipeActions: SwipeInfoActions) {}

  /** Blocks page swipes if a finger moves `LOCK_DELAY_MS` or more after the first touch-down. */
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
