import { useEffect, useState } from "react";
import { Animated } from "react-native";
import { startLoop } from "../../../../ui/motion";
import { lightColors } from "../../../../ui/theme/colors";

const BEAT = 700;

/** Where a line of text is about to come. */
export function TextPlaceholder() {
  const [opacity] = useState(() => new Animated.Value(1));
  useEffect(() => {
    const beat = (toValue: number) =>
      Animated.timing(opacity, { toValue, duration: BEAT, useNativeDriver: true });
    return startLoop(Animated.sequence([beat(0.4), beat(1)]));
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
