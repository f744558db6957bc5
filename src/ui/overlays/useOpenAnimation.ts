import { useEffect, useState } from "react";
import { Animated, Easing } from "react-native";
import { getMotionDuration } from "../motion";

/**
 * Moves from 0 to 1 as something opens, and back. It stays drawn until it has
 * left. `showing` counts how often it has opened.
 */
export function useOpenAnimation(isOpen: boolean, duration: number) {
  const [progress] = useState(() => new Animated.Value(0));
  const [isDrawn, setDrawn] = useState(isOpen);
  const [{ wasOpen, showing }, setShowing] = useState({ wasOpen: isOpen, showing: 0 });
  if (isOpen !== wasOpen) {
    setShowing({ wasOpen: isOpen, showing: isOpen ? showing + 1 : showing });
  }
  // Also when its last way out ends just as it opens again.
  if (isOpen && !isDrawn) setDrawn(true);
  useEffect(() => {
    if (!isDrawn) return;
    const movement = Animated.timing(progress, {
      toValue: isOpen ? 1 : 0,
      duration: getMotionDuration(duration),
      easing: isOpen ? Easing.out(Easing.cubic) : Easing.in(Easing.quad),
      useNativeDriver: true,
    });
    movement.start(({ finished }) => {
      if (finished && !isOpen) setDrawn(false);
    });
    return () => movement.stop();
  }, [isOpen, isDrawn, duration, progress]);
  return { progress, isDrawn, showing };
}
