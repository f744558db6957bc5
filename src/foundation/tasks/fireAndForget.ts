import { reportFailure } from "../errorReporting";

/** For work that nobody waits for. A failure that the work itself did not expect is reported. */
export function fireAndForget(promise: Promise<unknown>): void {
  promise.catch((error: unknown) =>
    reportFailure("Something failed that nobody waits for:", error),
  );
}
