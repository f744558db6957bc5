export interface ThrottleOptions {
  /** The first call of a burst runs at once. On unless false. */
  leading?: boolean;
  /** The last call made during a window runs at its end. On unless false. */
  trailing?: boolean;
}

export interface ThrottledFunction<Args extends unknown[]> {
  (...args: Args): void;
  /** Drops a call that still waits for the end of its window. */
  cancel(): void;
}

/** Runs a function at most once in each window of so many milliseconds. */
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
