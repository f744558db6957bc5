import { promiseDelay } from "../../foundation/tasks/promiseDelay";

/** Nobody waits longer for a host before they go on with what it shows. */
const PATIENCE = 500;
/** The slowest host tells of a change within this time. */
export const MAX_HOST_DELAY_MS = 1500;
/** So long it may take at least, however quick it was. */
const SHORTEST_PACE = 200;
/** By so many of its last answers a host is judged. */
const REMEMBERED = 10;

/**
 * Remembers the changes that the host has not told of yet. Until it has, it may
 * show the text as it was before them. Of some it never tells: backspace in an
 * empty field is announced, and changes nothing.
 */
export class PendingChanges {
  /** How many changes were announced. */
  startedCount = 0;
  /** The host's last report was of one of them. A tap is not announced. */
  wasExpected = false;
  /** When each was made, the oldest first. */
  #missing: number[] = [];
  #waiting: (() => void)[] = [];
  /** How long it took to tell of the last changes. */
  #delays: number[] = [];

  /** How many of them the host has told of. */
  get reportedCount(): number {
    return this.startedCount - this.#missing.length;
  }

  add(): void {
    this.startedCount++;
    this.#missing.push(performance.now());
  }

  resolveOldest(): void {
    this.#giveUpOld();
    const madeAt = this.#missing.shift();
    this.wasExpected = madeAt !== undefined;
    if (madeAt !== undefined) {
      this.#delays = [...this.#delays, performance.now() - madeAt].slice(-REMEMBERED);
    }
    if (this.#missing.length === 0) this.clear();
  }

  /** Another field has nothing to tell of them. */
  clear(): void {
    this.#missing = [];
    for (const proceed of this.#waiting.splice(0)) proceed();
  }

  /** The time within which this host tells of something that was not announced, such as a tap. */
  get pace(): number {
    return Math.max(SHORTEST_PACE, ...this.#delays.map((delay) => 1.2 * delay));
  }

  /** False when the host has not told in time: then what it shows proves nothing. */
  async waitUntilEmpty(patience = PATIENCE): Promise<boolean> {
    this.#giveUpOld();
    const latest = this.#missing.at(-1);
    if (latest === undefined) return true;
    return Promise.race([
      promiseDelay(latest + patience - performance.now()).then(() => false),
      new Promise<boolean>((resolve) => this.#waiting.push(() => resolve(true))),
    ]);
  }

  #giveUpOld(): void {
    const oldest = performance.now() - MAX_HOST_DELAY_MS;
    this.#missing = this.#missing.filter((madeAt) => madeAt > oldest);
  }
}
