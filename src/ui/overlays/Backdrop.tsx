import { Animated, Pressable, StyleSheet } from "react-native";

interface Props {
  progress: Animated.Value;
  onPress?(): void;
}

/** Darkens the app behind an overlay. */
export function Backdrop({ progress, onPress }: Props) {
  return (
    <Animated.View
      style={[
        StyleSheet.absoluteFill,
        { opacity: progress.interpolate({ inputRange: [0, 1], outputRange: [0, 0.4] }) },
      ]}
    >
      <Pressable testID="backdrop" className="flex-1 bg-primary-main" onPress={onPress} />
    </Animated.View>
  );
}
