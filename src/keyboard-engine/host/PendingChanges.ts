import { promiseDelay } from "../../foundation/tasks/promiseDelay";

/** Default time that an edit waits for the host app's reports. */
const DEFAULT_HOST_TIMEOUT_MS = 500;
/** Even the slowest host apps report a change within this time. */
export const MAX_HOST_DELAY_MS = 1500;
/** Lower limit of `hostDelayMs`, even if the host app has been faster. */
const MIN_HOST_DELAY_MS = 200;
/** Number of recent reports from which `hostDelayMs` is estimated. */
const MAX_RECENT_DELAYS = 10;

/**
 * Changes of the field that the host app has not reported yet. Until then, a read may return the
 * text from before them. A few changes are never reported: a hardware keyboard's backspace in an
 * empty field is announced, but changes nothing.
 */
export class PendingChanges {
  /** Number of changes so far, whether reported or not. */
  startedCount = 0;
  /** False if the last report was about something that is never announced, such as a tap. */
  wasLastReportExpected = false;
  /** Start times of the pending changes, the oldest first. */
  #pendingStartTimes: number[] = [];
  /** Called as soon as no change is pending. */
  #waitingCallbacks: (() => void)[] = [];
  /** How long the host app took to report each of the last changes. */
  #recentDelaysMs: number[] = [];

  /** Number of changes that are no longer pending. */
  get reportedCount(): number {
    return this.startedCount - this.#pendingStartTimes.length;
  }

  add(): void {
    this.startedCount++;
    this.#pendingStartTimes.push(performance.now());
  }

  /**
   * Call this for each report of the host app. The report is about the oldest pending change, if
   * there is one.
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

  /** Call this when a field gets the focus: the host app no longer reports earlier changes. */
  clear(): void {
    this.#pendingStartTimes = [];
    for (const resumeWaiting of this.#waitingCallbacks.splice(0)) resumeWaiting();
  }

  /** Estimate of the time within which this host app reports a tap. */
  get hostDelayMs(): number {
    return Math.max(MIN_HOST_DELAY_MS, ...this.#recentDelaysMs.map((delayMs) => 1.2 * delayMs));
  }

  /**
   * Waits until no change is pending. Resolves to false on timeout: then the text that the host app
   * returns may be outdated.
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

  /** Removes the changes that are too old to be reported any more. */
  #removeExpired(): void {
    const minStartTime = performance.now() - MAX_HOST_DELAY_MS;
    this.#pendingStartTimes = this.#pendingStartTimes.filter((time) => time > minStartTime);
  }
}
