import { useId } from "react";
import { View } from "react-native";
import Svg, { Defs, LinearGradient, Rect, Stop } from "react-native-svg";
import { lightColors } from "../theme/colors";

/**
 * Gradient from transparent to the page's white background. It fills its parent and fades out the
 * content below it.
 */
export function ContentFade() {
  const id = useId();
  return (
    // Extends one point below the parent. Otherwise, a list that ends between two pixels would be
    // visible there.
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
