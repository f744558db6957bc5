import { useLayoutEffect, useState } from "react";
import { Animated, Easing } from "react-native";
import { getMotionDuration } from "../motion";

/**
 * Moves from 0 to 1 as something opens, and back. It stays drawn until it has
 * left. `openCount` counts how often it has opened.
 */
export function useOpenAnimation(isOpen: boolean, duration: number) {
  const [progress] = useState(() => new Animated.Value(0));
  const [isVisible, setVisible] = useState(isOpen);
  const [{ wasOpen, openCount }, setOpenState] = useState({ wasOpen: isOpen, openCount: 0 });
  if (isOpen !== wasOpen) {
    setOpenState({ wasOpen: isOpen, openCount: isOpen ? openCount + 1 : openCount });
  }
  // Also when its last way out ends just as it opens again.
  if (isOpen && !isVisible) setVisible(true);
  // Before the first frame: without animations it would show the start for a moment.
  useLayoutEffect(() => {
    if (!isVisible) return;
    const animation = Animated.timing(progress, {
      toValue: isOpen ? 1 : 0,
      duration: getMotionDuration(duration),
      easing: isOpen ? Easing.out(Easing.cubic) : Easing.in(Easing.quad),
      useNativeDriver: true,
    });
    animation.start(({ finished }) => {
      if (finished && !isOpen) setVisible(false);
    });
    return () => animation.stop();
  }, [isOpen, isVisible, duration, progress]);
  return { progress, isVisible, openCount };
}
