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
  const [currentValue, setCurrentValue] = useState(startValue);
  const shown = useRef(startValue);

  useEffect(() => {
    const start = shown.current;
    if (start === target) return;
    let startedAt: number | undefined;
    const draw = (now: number) => {
      startedAt ??= now;
      const elapsed = now - startedAt;
      const rest = elapsed < duration ? (1 - elapsed / duration) ** 3 : 0;
      shown.current = target + (start - target) * rest;
      setCurrentValue(shown.current);
      if (rest > 0) frame = requestAnimationFrame(draw);
    };
    let frame = requestAnimationFrame(draw);
    return () => cancelAnimationFrame(frame);
  }, [target, duration]);

  return { currentValue, isAnimating: currentValue !== target };
}
