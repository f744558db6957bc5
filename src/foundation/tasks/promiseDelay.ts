export const promiseDelay = (durationMs: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, durationMs));

/** Resolves in a later turn of the event loop, after everything that is already queued. */
export const promiseDelayToNextTick = (): Promise<void> => promiseDelay(0);
