import { promiseDelay } from "../../foundation/tasks/promiseDelay";

/** The slowest host tells of a change within this time. */
const REPORT_TIME = 500;

/**
 * Counts the changes that the host has not told of yet. Until it has, it may
 * show the text as it was before them.
 */
export class HostReports {
  #missing = 0;
  #latestChange = 0;
  #waiting: (() => void)[] = [];

  expect(): void {
    this.#missing++;
    this.#latestChange = Date.now();
  }

  arrive(): void {
    this.#missing = Math.max(0, this.#missing - 1);
    if (this.#missing === 0) this.forget();
  }

  /** Another field has nothing to tell of them. */
  forget(): void {
    this.#missing = 0;
    for (const proceed of this.#waiting.splice(0)) proceed();
  }

  async settle(): Promise<void> {
    const left = this.#latestChange + REPORT_TIME - Date.now();
    if (this.#missing === 0 || left <= 0) return;
    await Promise.race([
      promiseDelay(left),
      new Promise<void>((resolve) => this.#waiting.push(resolve)),
    ]);
  }
}
