import { useId } from "react";
import { View } from "react-native";
import Svg, { Defs, RadialGradient, Rect, Stop } from "react-native-svg";
import { lightColors } from "../../../../ui/theme/colors";

/**
 * A faint colour gradient behind a page; touches pass through it. The circle is stretched together
 * with the view box to an ellipse, which is twice as wide as the screen and just as high.
 */
export function GradientBackground() {
  const gradientId = useId();
  return (
    <View className="absolute inset-0" style={{ pointerEvents: "none" }}>
      <Svg width="100%" height="100%" viewBox="0 0 100 200" preserveAspectRatio="none">
        <Defs>
          <RadialGradient id={gradientId} gradientUnits="userSpaceOnUse" cx="50" cy="100" r="100">
            <Stop offset="0%" stopColor={lightColors.accent.main} stopOpacity={0.06} />
            <Stop offset="100%" stopColor={lightColors.accent.main} stopOpacity={0.005} />
          </RadialGradient>
        </Defs>
        <Rect width="100" height="200" fill={`url(#${gradientId})`} />
      </Svg>
    </View>
  );
}
