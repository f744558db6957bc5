import { Animated, StyleSheet } from "react-native";
import type { TouchableProps } from "../controls/Touchable";
import { OutsideArea } from "./OutsideArea";

interface Props extends TouchableProps {
  progress: Animated.Value;
  /** How much of the app it hides. */
  darkness?: number;
}

/** Darkens the app behind an overlay. */
export function Backdrop({ progress, darkness = 0.4, ...props }: Props) {
  return (
    <Animated.View
      style={[
        StyleSheet.absoluteFill,
        { opacity: progress.interpolate({ inputRange: [0, 1], outputRange: [0, darkness] }) },
      ]}
    >
      <OutsideArea className="flex-1 bg-primary-main" {...props} />
    </Animated.View>
  );
}
