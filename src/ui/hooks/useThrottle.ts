import { useMemo, useRef } from "react";
import { type ThrottleOptions, throttle } from "./throttle";

/**
 * One throttled callback for the life of a component. It runs the function of
 * the latest render, without arguments; only another window makes a new one.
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
