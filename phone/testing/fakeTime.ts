import { vi } from "vitest";

/** An hour, by the clock that is advanced. */
const MAX_DURATION_MS = 60 * 60 * 1000;

const realSetImmediate = setImmediate;

/** Lets everything run that waits for no timer. */
const runPendingTasks = () => new Promise((resolve) => realSetImmediate(resolve));

/**
 * Runs timers, one after another and at once, until the work is done. Needs
 * `vi.useFakeTimers()`, and work that waits for nothing but timers.
 */
export async function runTimersUntil<Result>(work: Promise<Result>): Promise<Result> {
  let isDone = false;
  const markDone = () => {
    isDone = true;
  };
  work.then(markDone, markDone);
  await runPendingTasks();
  const deadline = Date.now() + MAX_DURATION_MS;
  while (!isDone) {
    if (vi.getTimerCount() === 0 || Date.now() > deadline) throw new Error("This never ends.");
    vi.advanceTimersToNextTimer();
    await runPendingTasks();
  }
  return work;
}

/** Lets so many milliseconds pass. */
export const advanceTime = (milliseconds: number) =>
  runTimersUntil(new Promise((resolve) => setTimeout(resolve, milliseconds)));
