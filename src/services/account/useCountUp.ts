import { useEffect, useRef, useState } from "react";

export interface CountUpOptions {
  /** In milliseconds. */
  duration?: number;
  /** What is shown first. */
  startValue?: number;
}

/**
 * A number that runs to its target, fast at first. A new target in between starts
 * from what is shown then.
 */
export function useCountUp(
  target: number,
  { duration = 250, startValue = 0 }: CountUpOptions = {},
): { currentValue: number; isAnimating: boolean } {
  const shown = useRef(startValue);
  const [state, setState] = useState({ currentValue: startValue, isAnimating: false });

  useEffect(() => {
    const start = shown.current;
    if (start === target) return;
    let startedAt: number | undefined;
    const draw = (now: number) => {
      startedAt ??= now;
      const elapsed = now - startedAt;
      const done = elapsed >= duration;
      const rest = done ? 0 : (1 - elapsed / duration) ** 3;
      shown.current = target + (start - target) * rest;
      setState({ currentValue: shown.current, isAnimating: !done });
      if (!done) frame = requestAnimationFrame(draw);
    };
    let frame = requestAnimationFrame(draw);
    setState({ currentValue: start, isAnimating: true });
    return () => cancelAnimationFrame(frame);
  }, [target, duration]);

  return state;
}
