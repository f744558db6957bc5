import { reportFailure } from "../errorReporting";

/** Lets a promise run without awaiting it. If the promise rejects, the error is reported. */
export function fireAndForget(promise: Promise<unknown>): void {
  promise.catch((error: unknown) =>
    reportFailure("Unhandled error in work that no code awaits:", error),
  );
}
