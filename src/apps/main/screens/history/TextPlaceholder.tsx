import { useEffect, useState } from "react";
import { Animated } from "react-native";
import { startAnimationLoop } from "../../../../ui/motion";
import { lightColors } from "../../../../ui/theme/colors";

const PULSE_DURATION_MS = 700;

/** Animated placeholder for the text of a dictation while the recording is being uploaded again. */
export function TextPlaceholder() {
  const [opacity] = useState(() => new Animated.Value(1));
  useEffect(() => {
    const createFadeAnimation = (toValue: number) =>
      Animated.timing(opacity, { toValue, duration: PULSE_DURATION_MS, useNativeDriver: true });
    return startAnimationLoop(
      Animated.sequence([createFadeAnimation(0.4), createFadeAnimation(1)]),
    );
  }, [opacity]);
  return (
    <Animated.View
      role="progressbar"
      style={{
        width: "80%",
        height: 16,
        marginVertical: 4,
        borderRadius: 8,
        backgroundColor: lightColors.border.main,
        opacity,
      }}
    />
  );
}
