import { type ReactNode, useId } from "react";
import { View } from "react-native";
import Svg, { Defs, RadialGradient, Rect, Stop } from "react-native-svg";
import { lightColors } from "../../../../ui/theme/colors";

/** An ellipse as wide as two screens and as high as one: a circle, pressed flat. */
const FLAT = "translate(0 0.25) scale(1 0.5)";

/** A breath of colour behind a page; touches pass through it. Shapes given to it lie beneath. */
export function GradientBackground({ children }: { children?: ReactNode }) {
  const id = useId();
  return (
    <View className="absolute inset-0" style={{ pointerEvents: "none" }}>
      <Svg width="100%" height="100%">
        {children}
        <Defs>
          <RadialGradient id={id} cx="0.5" cy="0.5" r="1" gradientTransform={FLAT}>
            <Stop offset="0%" stopColor={lightColors.accent.main} stopOpacity={0.06} />
            <Stop offset="100%" stopColor={lightColors.accent.main} stopOpacity={0.005} />
          </RadialGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${id})`} />
      </Svg>
    </View>
  );
}
