import { promiseDelay } from "../../foundation/tasks/promiseDelay";

/** The slowest host tells of a change within this time. */
const REPORT_TIME = 500;

/**
 * Remembers the changes that the host has not told of yet. Until it has, it may
 * show the text as it was before them. Of some it never tells: backspace in an
 * empty field is announced, and changes nothing.
 */
export class HostReports {
  /** When each was made, the oldest first. */
  #missing: number[] = [];
  #waiting: (() => void)[] = [];

  expect(): void {
    this.#missing.push(performance.now());
  }

  arrive(): void {
    this.#giveUpOld();
    this.#missing.shift();
    if (this.#missing.length === 0) this.forget();
  }

  /** Another field has nothing to tell of them. */
  forget(): void {
    this.#missing = [];
    for (const proceed of this.#waiting.splice(0)) proceed();
  }

  /** False when the host has not told in time: then what it shows proves nothing. */
  async settle(): Promise<boolean> {
    this.#giveUpOld();
    const latest = this.#missing.at(-1);
    if (latest === undefined) return true;
    return Promise.race([
      promiseDelay(latest + REPORT_TIME - performance.now()).then(() => false),
      new Promise<boolean>((resolve) => this.#waiting.push(() => resolve(true))),
    ]);
  }

  #giveUpOld(): void {
    const oldest = performance.now() - REPORT_TIME;
    this.#missing = this.#missing.filter((madeAt) => madeAt > oldest);
  }
}
