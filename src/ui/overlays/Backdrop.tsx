import { Animated, Pressable, type PressableProps, StyleSheet } from "react-native";

/** Darkens the app behind an overlay. */
export function Backdrop({ progress, ...props }: PressableProps & { progress: Animated.Value }) {
  return (
    <Animated.View
      style={[
        StyleSheet.absoluteFill,
        { opacity: progress.interpolate({ inputRange: [0, 1], outputRange: [0, 0.4] }) },
      ]}
    >
      <Pressable testID="backdrop" className="flex-1 bg-primary-main" {...props} />
    </Animated.View>
  );
}
