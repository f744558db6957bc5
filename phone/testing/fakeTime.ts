import { vi } from "vitest";

/** An hour, by the clock that is advanced. */
const LONGEST = 60 * 60 * 1000;

const nextTurn = setImmediate;

/** Lets everything run that waits for no timer. */
const settle = () => new Promise((resolve) => nextTurn(resolve));

/**
 * Runs timers, one after another and at once, until the work is done. Needs
 * `vi.useFakeTimers()`, and work that waits for nothing but timers.
 */
export async function runTimersUntil<Result>(work: Promise<Result>): Promise<Result> {
  let isDone = false;
  const end = () => {
    isDone = true;
  };
  work.then(end, end);
  await settle();
  const latest = Date.now() + LONGEST;
  while (!isDone) {
    if (vi.getTimerCount() === 0 || Date.now() > latest) throw new Error("This never ends.");
    vi.advanceTimersToNextTimer();
    await settle();
  }
  return work;
}

/** Lets so many milliseconds pass. */
export const advanceTime = (milliseconds: number) =>
  runTimersUntil(new Promise((resolve) => setTimeout(resolve, milliseconds)));
