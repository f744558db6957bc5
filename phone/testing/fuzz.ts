import fc from "fast-check";
import { test } from "vitest";

/** `npm run fuzz` sets these environment variables. */
const { FUZZ_SEED, FUZZ_PATH, FUZZ_RUNS } = process.env;

interface RunCounts {
  /** Number of random test cases with `npm run fuzz -- NAME`. */
  fullRuns: number;
  /** Number of random test cases with `npm test`, which always uses the same seed. */
  quickRuns: number;
}

/**
 * Tests a property with many random values. Each fuzz test has its own file, `NAME.fuzz.test.ts`.
 *
 * If the property fails, the test searches for the shortest failing case and prints it with the
 * seed and path that reproduce it. All randomness must come from the generated values, because
 * results of `Math.random` can't be reproduced.
 */
export function fuzz<Values>(
  title: string,
  runs: RunCounts,
  property: () => Promise<fc.IAsyncProperty<Values>> | fc.IAsyncProperty<Values>,
): void {
  const numRuns = Number(FUZZ_RUNS ?? (FUZZ_SEED ? runs.fullRuns : runs.quickRuns));
  const timeout = FUZZ_SEED ? 3_600_000 : 120_000;
  test(title, { timeout }, async () => {
    await fc.assert(await property(), {
      seed: Number(FUZZ_SEED ?? 1),
      path: FUZZ_PATH,
      numRuns,
      endOnFailure: FUZZ_PATH !== undefined,
      // Stop before Vitest's timeout. Otherwise, a failure that takes long to shrink would be
      // reported only as a timeout.
      interruptAfterTimeLimit: timeout - 1000,
      markInterruptAsFailure: true,
    });
  });
}
