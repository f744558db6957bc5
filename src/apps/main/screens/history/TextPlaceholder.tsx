import { useEffect, useState } from "react";
import { Animated } from "react-native";
import { startLoop } from "../../../../ui/motion";
import { lightColors } from "../../../../ui/theme/colors";

const PULSE_DURATION_MS = 700;

/** Animated placeholder for the text of a dictation while the recording is being uploaded again. */
export function TextPlaceholder() {
  const [opacity] = useState(() => new Animated.Value(1));
  useEffect(() => {
    const fadeTo = (toValue: number) =>
      Animated.timing(opacity, { toValue, duration: PULSE_DURATION_MS, useNativeDriver: true });
    return startLoop(Animated.sequence([fadeTo(0.4), fadeTo(1)]));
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
