export interface DebouncedFunction<Args extends unknown[]> {
  (...args: Args): void;
  /** Drops the call that still waits. */
  cancel(): void;
}

/** Runs a function once with the last arguments, after so many milliseconds without a call. */
export function debounce<Args extends unknown[]>(
  callback: (...args: Args) => void,
  delayMs: number,
): DebouncedFunction<Args> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const debounced = (...args: Args) => {
    clearTimeout(timer);
    timer = setTimeout(() => callback(...args), delayMs);
  };
  return Object.assign(debounced, { cancel: () => clearTimeout(timer) });
}
