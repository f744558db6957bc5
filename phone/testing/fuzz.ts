import fc from "fast-check";
import { test } from "vitest";

/** Environment variables that `npm run fuzz` sets. */
const { FUZZ_SEED, FUZZ_PATH, FUZZ_RUNS } = process.env;

interface RunCounts {
  /** The number of runs with `npm run fuzz -- NAME`. */
  fullRuns: number;
  /** The number of runs with `npm test`, which always uses the same seed. */
  quickRuns: number;
}

/**
 * Tests a property with many random values. Each fuzz test has its own file, `NAME.fuzz.test.ts`.
 *
 * A failure is shrunk to the shortest case that still fails, and printed with the seed and path
 * that repeat it. Everything random must come from the generated values, because a result of
 * `Math.random` cannot be repeated.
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
      // Stop before Vitest does. Otherwise, a failure that takes long to shrink would only be
      // reported as a timeout.
      interruptAfterTimeLimit: timeout - 1000,
      markInterruptAsFailure: true,
    });
  });
}
