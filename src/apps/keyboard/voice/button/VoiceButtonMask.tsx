import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { useKeyboardColors } from "../../keyboardColors";

interface Props {
  size: { width: number; height: number };
  scale: Animated.Value;
  style?: StyleProp<ViewStyle>;
}

/** Disc behind the voice button that grows with the audio level. */
export function VoiceButtonMask({ size, scale, style }: Props) {
  const { voiceLevel } = useKeyboardColors();
  return (
    <View pointerEvents="none" style={[styles.container, style]}>
      <Animated.View style={{ transform: [{ scale }] }}>
        <View style={[styles.disc, size, { backgroundColor: voiceLevel }]} />
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  container: { position: "absolute" },
  disc: { borderRadius: 200 },
});
