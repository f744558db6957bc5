import { promiseDelay } from "./promiseDelay";

type Task<Result> = () => Result | Promise<Result>;

const MAX_ATTEMPTS = 10;
/**
 * Delay after the first attempt. It doubles with each attempt, so the delays add up to two seconds.
 */
const FIRST_RETRY_DELAY_MS = 4;

/**
 * Errors that a nested `withRetries` call has already retried. The outer call must not retry them.
 */
const alreadyRetriedErrors = new WeakSet<Error>();

/**
 * Retries a failing task for two seconds with increasing delays, then throws the last error. Meant
 * for storage operations, because a locked file or a full disk may be only temporary. The user may
 * sign out during the retries, so the task itself must check whether it is still needed.
 */
export async function withRetries<Result>(task: Task<Result>): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await task();
    } catch (error) {
      if (!(error instanceof Error) || alreadyRetriedErrors.has(error)) throw error;
      if (attempt === MAX_ATTEMPTS) {
        alreadyRetriedErrors.add(error);
        throw error;
      }
    }
    await promiseDelay(FIRST_RETRY_DELAY_MS * 2 ** (attempt - 1));
  }
}

/** Retries a failing task without delays, because the user is waiting for the result. */
export async function retryWithoutDelay<Result>(task: Task<Result>): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await task();
    } catch (error) {
      if (attempt === MAX_ATTEMPTS) throw error;
    }
  }
}
