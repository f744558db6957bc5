import { reportException } from "../errorReporting";

/**
 * For work that nobody waits for. A failure that the work itself did not expect
 * is reported, also in a release, where React Native would say nothing of it.
 */
export function runBeside(work: Promise<unknown>): void {
  work.catch((error: unknown) => {
    console.error("Something failed that nobody waits for:", error);
    reportException(error);
  });
}
