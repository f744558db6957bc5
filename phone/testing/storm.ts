import fc from "fast-check";
import { test } from "vitest";

/** Set by `npm run storm`. */
const { STORM_SEED, STORM_PATH, STORM_RUNS } = process.env;

interface Runs {
  /** With `npm run storm -- NAME`. */
  all: number;
  /** With `npm test`, which makes the same ones each time. */
  share: number;
}

/**
 * A seeded random run, alone in a file `NAME.storm.test.ts`. What fails is
 * shortened to its few steps, and comes back with the seed and path printed.
 * Whatever happens by chance comes from the property's own values: a
 * `Math.random` in between could not be run again.
 */
export function storm<Values>(
  title: string,
  runs: Runs,
  property: () => Promise<fc.IAsyncProperty<Values>> | fc.IAsyncProperty<Values>,
): void {
  const numRuns = Number(STORM_RUNS ?? (STORM_SEED ? runs.all : runs.share));
  const timeout = STORM_SEED ? 3_600_000 : 120_000;
  test(title, { timeout }, async () => {
    await fc.assert(await property(), {
      seed: Number(STORM_SEED ?? 1),
      path: STORM_PATH,
      numRuns,
      endOnFailure: STORM_PATH !== undefined,
      // Or a failure that takes long to shorten would be told as a test without an end.
      interruptAfterTimeLimit: timeout - 1000,
      markInterruptAsFailure: true,
    });
  });
}
