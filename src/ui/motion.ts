import { Animated } from "react-native";
import { useAccessibilityState } from "../foundation/state/accessibilityState";

export const isMotionReduced = () => useAccessibilityState.getState().isMotionReduced;

/** The duration of a movement: none for users who have removed animations. */
export const getMotionDuration = (durationMs: number): number =>
  isMotionReduced() ? 0 : durationMs;

/**
 * Repeats an animation until the returned function is called. It does not start for users
 * who have removed animations.
 */
export function startLoop(animation: Animated.CompositeAnimation): () => void {
  if (isMotionReduced()) return () => {};
  const loop = Animated.loop(animation);
  loop.start();
  return () => loop.stop();
}
