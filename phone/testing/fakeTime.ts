import { vi } from "vitest";

/** Time limit: one hour of fake time. */
const MAX_FAKE_DURATION_MS = 60 * 60 * 1000;

/**
 * Options for `vi.useFakeTimers()` that replace the clock and the timers of the apps. `setImmediate`
 * stays real, because the simulated phone uses it to deliver results and events.
 */
export const FAKE_APP_TIMERS: Parameters<typeof vi.useFakeTimers>[0] = {
  toFake: ["Date", "performance", "setTimeout", "clearTimeout", "setInterval", "clearInterval"],
};

const realSetImmediate = setImmediate;

/** Waits until all pending tasks have run, except those that depend on a timer. */
const runPendingTasks = () => new Promise((resolve) => realSetImmediate(resolve));

/**
 * Advances the fake clock from timer to timer, without real delays, until `work` has settled.
 *
 * Requires `vi.useFakeTimers()`. `work` may depend only on timers, and not, for example, on the
 * network.
 */
export async function runTimersUntil<Result>(work: Promise<Result>): Promise<Result> {
  let isDone = false;
  const markDone = () => {
    isDone = true;
  };
  work.then(markDone, markDone);
  await runPendingTasks();
  const deadline = Date.now() + MAX_FAKE_DURATION_MS;
  while (!isDone) {
    if (vi.getTimerCount() === 0 || Date.now() > deadline)
      throw new Error(
        "The work does not end within an hour of fake time, or waits for something other than a timer.",
      );
    vi.advanceTimersToNextTimer();
    await runPendingTasks();
  }
  return work;
}

/** Advances the fake clock by this many milliseconds. */
export const advanceTime = (milliseconds: number) =>
  runTimersUntil(new Promise((resolve) => setTimeout(resolve, milliseconds)));
