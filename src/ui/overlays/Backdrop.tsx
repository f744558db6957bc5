import { Animated, Pressable, type PressableProps, StyleSheet } from "react-native";

interface Props extends PressableProps {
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
      <Pressable testID="backdrop" className="flex-1 bg-primary-main" {...props} />
    </Animated.View>
  );
}
