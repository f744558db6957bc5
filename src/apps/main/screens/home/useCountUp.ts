import { useEffect, useRef, useState } from "react";
import { getMotionDuration } from "../../../../ui/motion";

export interface CountUpOptions {
  /** Duration of the animation in milliseconds. */
  duration?: number;
  /** Value that is displayed on the first render. */
  startValue?: number;
}

/**
 * Animates a number towards `target`, and slows down at the end. If the target changes, the
 * animation continues from the current value.
 */
export function useCountUp(
  target: number,
  { duration = 250, startValue = 0 }: CountUpOptions = {},
): { currentValue: number; isAnimating: boolean } {
  const [currentValue, setCurrentValue] = useState(startValue);
  const valueRef = useRef(startValue);

  useEffect(() => {
    const fromValue = valueRef.current;
    if (fromValue === target) return;
    const motionDuration = getMotionDuration(duration);
    let startedAt: number | undefined;
    const renderFrame = (timestamp: number) => {
      startedAt ??= timestamp;
      const elapsed = timestamp - startedAt;
      const remainingShare = elapsed < motionDuration ? (1 - elapsed / motionDuration) ** 3 : 0;
      valueRef.current = target + (fromValue - target) * remainingShare;
      setCurrentValue(valueRef.current);
      if (remainingShare > 0) frameId = requestAnimationFrame(renderFrame);
    };
    let frameId = requestAnimationFrame(renderFrame);
    return () => cancelAnimationFrame(frameId);
  }, [target, duration]);

  return { currentValue, isAnimating: currentValue !== target };
}
