import { useId } from "react";
import { View } from "react-native";
import Svg, { Defs, RadialGradient, Rect, Stop } from "react-native-svg";
import { lightColors } from "../../../../ui/theme/colors";

/**
 * Faint colour gradient behind a screen. `preserveAspectRatio="none"` stretches the circular
 * gradient into an ellipse that is twice as wide as the screen and equally high.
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
