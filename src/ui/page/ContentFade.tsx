import { useId } from "react";
import { View } from "react-native";
import Svg, { Defs, LinearGradient, Rect, Stop } from "react-native-svg";
import { lightColors } from "../theme/colors";

/** Gradient from transparent to white that fades out the content behind it. Fills its parent. */
export function ContentFade() {
  const id = useId();
  return (
    // Extend the gradient by one point below its parent. Otherwise, a thin line of the list could
    // be visible, because the parent's edge may be between two pixels.
    <View pointerEvents="none" className="absolute inset-0 -bottom-px">
      <Svg width="100%" height="100%">
        <Defs>
          <LinearGradient id={id} x1="0" y1="0" x2="0" y2="1">
            <Stop offset="0" stopColor={lightColors.background.main} stopOpacity="0" />
            <Stop offset="0.4" stopColor={lightColors.background.main} stopOpacity="0.8" />
            <Stop offset="0.8" stopColor={lightColors.background.main} stopOpacity="1" />
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${id})`} />
      </Svg>
    </View>
  );
}
