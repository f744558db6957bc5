import { promiseDelay } from "../../foundation/tasks/promiseDelay";

/** Default timeout for waiting until the host app has reported all changes. */
const DEFAULT_HOST_TIMEOUT_MS = 500;
/**
 * The keyboard waits at most this long for the report of a change. Older changes are forgotten and
 * don't count towards `hostDelayMs`.
 */
export const MAX_HOST_DELAY_MS = 1500;
/** Minimum value of `hostDelayMs`. */
const MIN_HOST_DELAY_MS = 200;
/** Number of recent reports from which `hostDelayMs` is estimated. */
const MAX_RECENT_DELAYS = 10;

/**
 * Tracks changes of the text field that the host app hasn't reported yet. While a change is
 * pending, reading the field may return the old text. Some changes are announced but never
 * reported, such as a hardware keyboard's backspace in an empty field.
 */
export class PendingChanges {
  /** Total number of changes, including those that the host app has already reported. */
  startedCount = 0;
  /**
   * Whether a change was pending when the last report arrived. If not, the report was about
   * something that host apps don't announce, such as a tap that moved the caret.
   */
  wasLastReportExpected = false;
  /** Start times of the pending changes, oldest first. */
  #pendingStartTimes: number[] = [];
  /** Callbacks that resume pending `waitUntilEmpty` calls as soon as no change is pending. */
  #waitingCallbacks: (() => void)[] = [];
  /** How long the host app took to report each of the last changes. */
  #recentDelaysMs: number[] = [];

  /** Number of changes that are no longer pending. */
  get settledCount(): number {
    return this.startedCount - this.#pendingStartTimes.length;
  }

  add(): void {
    this.startedCount++;
    this.#pendingStartTimes.push(performance.now());
  }

  /**
   * Removes the oldest pending change. Call this for each report of the host app, because host apps
   * report changes in order.
   */
  resolveOldest(): void {
    this.#removeExpired();
    const startTime = this.#pendingStartTimes.shift();
    this.wasLastReportExpected = startTime !== undefined;
    if (startTime !== undefined) {
      const delayMs = performance.now() - startTime;
      this.#recentDelaysMs = [...this.#recentDelaysMs, delayMs].slice(-MAX_RECENT_DELAYS);
    }
    if (this.#pendingStartTimes.length === 0) this.clear();
  }

  /**
   * Removes all pending changes. Call this when a field gets the focus, because the host app no
   * longer reports earlier changes.
   */
  clear(): void {
    this.#pendingStartTimes = [];
    for (const resumeWaiting of this.#waitingCallbacks.splice(0)) resumeWaiting();
  }

  /** Estimated time that this host app needs to report a change. */
  get hostDelayMs(): number {
    return Math.max(MIN_HOST_DELAY_MS, ...this.#recentDelaysMs.map((delayMs) => 1.2 * delayMs));
  }

  /**
   * Waits until no change is pending. Resolves to false if that takes longer than `timeoutMs` after
   * the latest change. In that case, reading the field may return outdated text.
   */
  async waitUntilEmpty(timeoutMs = DEFAULT_HOST_TIMEOUT_MS): Promise<boolean> {
    this.#removeExpired();
    const latestStartTime = this.#pendingStartTimes.at(-1);
    if (latestStartTime === undefined) return true;
    return Promise.race([
      promiseDelay(latestStartTime + timeoutMs - performance.now()).then(() => false),
      new Promise<boolean>((resolve) => this.#waitingCallbacks.push(() => resolve(true))),
    ]);
  }

  /** Removes changes that are so old that the keyboard no longer expects a report. */
  #removeExpired(): void {
    const minStartTime = performance.now() - MAX_HOST_DELAY_MS;
    this.#pendingStartTimes = this.#pendingStartTimes.filter((time) => time > minStartTime);
  }
}
