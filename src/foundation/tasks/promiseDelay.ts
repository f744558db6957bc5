export const promiseDelay = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds));

/** After the current turn of the event loop and what was queued before. */
export const promiseDelayToNextTick = (): Promise<void> => promiseDelay(0);
