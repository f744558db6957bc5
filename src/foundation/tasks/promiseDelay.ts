export const promiseDelay = (durationMs: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, durationMs));

/** Resolves after all tasks that are already in the event loop's queue. */
export const promiseDelayToNextTick = (): Promise<void> => promiseDelay(0);
