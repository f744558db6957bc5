export interface ThrottleOptions {
  /** The first call of a burst runs at once. On unless false. */
  leading?: boolean;
  /** The last call made during a window runs at its end. On unless false. */
  trailing?: boolean;
}

export interface Throttled<Args extends unknown[]> {
  (...args: Args): void;
  /** Drops a call that still waits for the end of its window. */
  cancel(): void;
}

/** Runs a function at most once in each window of so many milliseconds. */
export function throttle<Args extends unknown[]>(
  run: (...args: Args) => void,
  window: number,
  { leading = true, trailing = true }: ThrottleOptions = {},
): Throttled<Args> {
  let lastRun = Number.NEGATIVE_INFINITY;
  let waiting: Args | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const runNow = (args: Args) => {
    waiting = null;
    lastRun = performance.now();
    run(...args);
  };

  const throttled = (...args: Args) => {
    if (waiting) {
      waiting = args;
      return;
    }
    const passed = performance.now() - lastRun;
    const open = passed < window;
    if (!open && leading) runNow(args);
    else if (trailing) {
      waiting = args;
      timer = setTimeout(() => waiting && runNow(waiting), open ? window - passed : window);
    }
  };
  return Object.assign(throttled, {
    cancel() {
      clearTimeout(timer);
      waiting = null;
    },
  });
}
