import { reportFailure } from "../errorReporting";

/** Reports a rejection of a promise that no code awaits. */
export function fireAndForget(promise: Promise<unknown>): void {
  promise.catch((error: unknown) =>
    reportFailure("Unhandled error in work that no code awaits:", error),
  );
}
