import { Animated, StyleSheet } from "react-native";
import type { TouchableProps } from "../controls/Touchable";
import { DismissArea } from "./DismissArea";

interface Props extends TouchableProps {
  progress: Animated.Value;
  /** Opacity of the backdrop while the overlay is open. */
  opacity?: number;
}

/** Dark, semi-transparent layer between the app and an overlay. */
export function Backdrop({ progress, opacity = 0.4, ...props }: Props) {
  return (
    <Animated.View
      style={[
        StyleSheet.absoluteFill,
        { opacity: progress.interpolate({ inputRange: [0, 1], outputRange: [0, opacity] }) },
      ]}
    >
      <DismissArea className="flex-1 bg-primary-main" {...props} />
    </Animated.View>
  );
}
