export const promiseDelay = (durationMs: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, durationMs));

/** After the current turn of the event loop and what was queued before. */
export const promiseDelayToNextTick = (): Promise<void> => promiseDelay(0);
