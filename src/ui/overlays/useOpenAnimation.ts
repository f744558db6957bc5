import { useLayoutEffect, useState } from "react";
import { Animated, Easing } from "react-native";
import { getMotionDuration } from "../motion";

/**
 * Animates `progress` from 0 to 1 when an overlay opens, and back when it closes. `isVisible` is
 * true until the closing animation has ended. `openCount` increases each time the overlay opens.
 */
export function useOpenAnimation(isOpen: boolean, duration: number) {
  const [progress] = useState(() => new Animated.Value(0));
  const [isVisible, setVisible] = useState(isOpen);
  const [{ wasOpen, openCount }, setOpenState] = useState({ wasOpen: isOpen, openCount: 0 });
  if (isOpen !== wasOpen) {
    setOpenState({ wasOpen: isOpen, openCount: isOpen ? openCount + 1 : openCount });
  }
  // Check this on every render, not only when `isOpen` changes, because the overlay may open again
  // just before its closing animation ends and hides it.
  if (isOpen && !isVisible) setVisible(true);
  // Use a layout effect, because it runs before the first frame. Otherwise, the overlay would still
  // look closed in that frame if animations are turned off.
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
