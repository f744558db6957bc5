import { promiseDelay } from "./promiseDelay";

type Task<Result> = () => Result | Promise<Result>;

const MAX_ATTEMPTS = 10;
/** Doubles after each attempt: the delays add up to two seconds. */
const FIRST_DELAY_MS = 4;

/** Errors after two seconds of retries. A surrounding call must not start them over. */
const exhaustedErrors = new WeakSet<Error>();

/**
 * Retries what must not stay undone, with growing delays: a locked file or a full disk may last
 * for a while. Throws the last error after two seconds. The user may sign out or go on during
 * that time, so the step itself checks whether it is still wanted.
 */
export async function withRetries<Result>(task: Task<Result>): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await task();
    } catch (error) {
      if (!(error instanceof Error) || exhaustedErrors.has(error)) throw error;
      if (attempt === MAX_ATTEMPTS) {
        exhaustedErrors.add(error);
        throw error;
      }
    }
    await promiseDelay(FIRST_DELAY_MS * 2 ** (attempt - 1));
  }
}

/** Retries without a delay, for a user who waits for the result. */
export async function retryImmediately<Result>(task: Task<Result>): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await task();
    } catch (error) {
      if (attempt === MAX_ATTEMPTS) throw error;
    }
  }
}
