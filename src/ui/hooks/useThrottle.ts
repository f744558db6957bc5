import { useMemo, useRef } from "react";
import { type ThrottleOptions, throttle } from "./throttle";

/**
 * Returns a throttled function that calls the latest `run` without arguments. The function stays
 * the same across re-renders, unless `waitMs` changes.
 */
export function useThrottle(
  run: (() => void) | undefined,
  waitMs: number,
  options?: ThrottleOptions,
): () => void {
  const latest = useRef({ run, options });
  latest.current = { run, options };
  return useMemo(() => {
    const throttled = throttle(() => latest.current.run?.(), waitMs, latest.current.options);
    return () => throttled();
  }, [waitMs]);
}
