import fc from "fast-check";
import { test } from "vitest";

/** Set by `npm run fuzz`. */
const { FUZZ_SEED, FUZZ_PATH, FUZZ_RUNS } = process.env;

interface RunCounts {
  /** With `npm run fuzz -- NAME`. */
  fullRuns: number;
  /** With `npm test`, which makes the same ones each time. */
  quickRuns: number;
}

/**
 * A seeded random run, alone in a file `NAME.fuzz.test.ts`. What fails is
 * shortened to its few steps, and comes back with the seed and path printed.
 * Whatever happens by chance comes from the property's own values: a
 * `Math.random` in between could not be run again.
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
      // Or a failure that takes long to shorten would be told as a test without an end.
      interruptAfterTimeLimit: timeout - 1000,
      markInterruptAsFailure: true,
    });
  });
}
