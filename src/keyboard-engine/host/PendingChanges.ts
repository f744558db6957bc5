import { promiseDelay } from "../../foundation/tasks/promiseDelay";

/** How long an edit waits for the host's reports, unless it asks for more time. */
const DEFAULT_HOST_TIMEOUT_MS = 500;
/** Even the slowest host reports a change within this time. */
export const MAX_HOST_DELAY_MS = 1500;
/** The estimate is never lower than this, however quick the host has been. */
const MIN_HOST_DELAY_MS = 200;
/** The estimate considers this many of the host's last reports. */
const MAX_RECENT_DELAYS = 10;

/**
 * Changes of the field that the host app has not reported yet. Until it has, it may return the
 * text from before them. A few are never reported: backspace in an empty field is announced,
 * but changes nothing.
 */
export class PendingChanges {
  /** Number of changes so far, whether reported or not. */
  startedCount = 0;
  /** False if the last report was of something that is never announced, such as a tap. */
  wasLastReportExpected = false;
  /** Start times of the pending changes, the oldest first. */
  #pendingStartTimes: number[] = [];
  /** Called as soon as no change is pending. */
  #waitingCallbacks: (() => void)[] = [];
  /** How long the host took to report each of the last changes. */
  #recentDelaysMs: number[] = [];

  /** Number of changes that are no longer pending. */
  get reportedCount(): number {
    return this.startedCount - this.#pendingStartTimes.length;
  }

  add(): void {
    this.startedCount++;
    this.#pendingStartTimes.push(performance.now());
  }

  /** Call it for each report of the host. It is about the oldest pending change, if there is one. */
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

  /** Call it when a field gets the focus: the host no longer reports earlier changes. */
  clear(): void {
    this.#pendingStartTimes = [];
    for (const resumeWaiting of this.#waitingCallbacks.splice(0)) resumeWaiting();
  }

  /** Estimate of the time within which this host reports a tap. */
  get hostDelayMs(): number {
    return Math.max(MIN_HOST_DELAY_MS, ...this.#recentDelaysMs.map((delayMs) => 1.2 * delayMs));
  }

  /** Resolves to false on timeout: then the text that the host returns may be outdated. */
  async waitUntilEmpty(timeoutMs = DEFAULT_HOST_TIMEOUT_MS): Promise<boolean> {
    this.#removeExpired();
    const latestStartTime = this.#pendingStartTimes.at(-1);
    if (latestStartTime === undefined) return true;
    return Promise.race([
      promiseDelay(latestStartTime + timeoutMs - performance.now()).then(() => false),
      new Promise<boolean>((resolve) => this.#waitingCallbacks.push(() => resolve(true))),
    ]);
  }

  /** Removes the changes that the host would have reported by now. */
  #removeExpired(): void {
    const minStartTime = performance.now() - MAX_HOST_DELAY_MS;
    this.#pendingStartTimes = this.#pendingStartTimes.filter((time) => time > minStartTime);
  }
}
