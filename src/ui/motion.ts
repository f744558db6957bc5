import { Animated } from "react-native";
import { useAccessibilityState } from "../foundation/state/accessibilityState";

export const isMotionReduced = () => useAccessibilityState.getState().isMotionReduced;

/** Returns `durationMs`, or 0 if the user has turned off animations in the system settings. */
export const getMotionDuration = (durationMs: number): number =>
  isMotionReduced() ? 0 : durationMs;

/**
 * Repeats an animation until the returned function is called. Does nothing if the user has turned
 * off animations in the system settings.
 */
export function startAnimationLoop(animation: Animated.CompositeAnimation): () => void {
  if (isMotionReduced()) return () => {};
  const loop = Animated.loop(animation);
  loop.start();
  return () => loop.stop();
}
