import { promiseDelay } from "./promiseDelay";

type Task<Result> = () => Result | Promise<Result>;

const MAX_ATTEMPTS = 10;
/** Doubles after each attempt, so that all delays add up to two seconds. */
const FIRST_DELAY_MS = 4;

/**
 * Errors that were thrown after two seconds of retries. A surrounding `withRetries` must not retry
 * them again.
 */
const exhaustedErrors = new WeakSet<Error>();

/**
 * Retries a task that must not fail, with growing delays, because a locked file or a full disk may
 * be only temporary. Throws the last error after two seconds. The user may sign out or continue
 * during that time, so the task itself must check whether it is still needed.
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

/** Retries without delays, because the user is waiting for the result. */
export async function retryImmediately<Result>(task: Task<Result>): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await task();
    } catch (error) {
      if (attempt === MAX_ATTEMPTS) throw error;
    }
  }
}
