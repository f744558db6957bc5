export interface ThrottleOptions {
  /** Whether the first call of a burst runs immediately. The default is true. */
  leading?: boolean;
  /**
   * Whether the last call during the wait time runs when that time ends. If false, it is dropped.
   * The default is true.
   */
  trailing?: boolean;
}

export interface ThrottledFunction<Args extends unknown[]> {
  (...args: Args): void;
  /** Cancels the pending call, if any. */
  cancel(): void;
}

/** Returns a function that calls `run` at most once every `waitMs` milliseconds. */
export function throttle<Args extends unknown[]>(
  run: (...args: Args) => void,
  waitMs: number,
  { leading = true, trailing = true }: ThrottleOptions = {},
): ThrottledFunction<Args> {
  let lastRunTime = Number.NEGATIVE_INFINITY;
  let pendingArgs: Args | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const runNow = (args: Args) => {
    pendingArgs = null;
    lastRunTime = performance.now();
    run(...args);
  };

  const throttled = (...args: Args) => {
    if (pendingArgs) {
      pendingArgs = args;
      return;
    }
    const elapsedMs = performance.now() - lastRunTime;
    const isWithinWait = elapsedMs < waitMs;
    if (!isWithinWait && leading) runNow(args);
    else if (trailing) {
      pendingArgs = args;
      timer = setTimeout(
        () => pendingArgs && runNow(pendingArgs),
        isWithinWait ? waitMs - elapsedMs : waitMs,
      );
    }
  };
  return Object.assign(throttled, {
    cancel() {
      clearTimeout(timer);
      pendingArgs = null;
    },
  });
}
