import { memo, useEffect, useState } from "react";
import { Animated, Easing, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { startAnimationLoop } from "../motion";
import { darkColors, lightColors } from "../theme/colors";
import { useTheme } from "../theme/useTheme";

interface Props {
  size?: number;
  /**
   * If set to any value, the spinner is light in both colour schemes, so that it is visible on a
   * dark background.
   */
  color?: string;
  style?: StyleProp<ViewStyle>;
}

const SPOKE_INDEXES = [0, 1, 2, 3, 4, 5, 6, 7];
const ROTATION_DURATION_MS = 1000;
/** Opacities of the spokes, from the brightest one to the end of its fading tail. */
const SPOKE_OPACITIES = [1, 0.85, 0.7, 0.55, 0.4, 0.25, 0.15, 0.08];

const ANIMATION_STEPS = [...SPOKE_INDEXES, SPOKE_INDEXES.length];
const getOpacitySequence = (spokeIndex: number) =>
  ANIMATION_STEPS.map(
    (step) =>
      SPOKE_OPACITIES[(step - spokeIndex + SPOKE_INDEXES.length) % SPOKE_INDEXES.length] as number,
  );

export const CustomSpinner = memo(function CustomSpinner({ size = 38, color, style }: Props) {
  const { isDarkMode } = useTheme();
  const [rotation] = useState(() => new Animated.Value(0));
  useEffect(
    () =>
      startAnimationLoop(
        Animated.timing(rotation, {
          toValue: SPOKE_INDEXES.length,
          duration: ROTATION_DURATION_MS,
          easing: Easing.linear,
          useNativeDriver: false,
        }),
      ),
    [rotation],
  );

  const spokeStyle = {
    width: size * 0.1,
    height: size * 0.28,
    borderRadius: size * 0.1,
    backgroundColor: (color || isDarkMode ? darkColors : lightColors).typography.main,
  };
  return (
    <View style={[styles.container, { width: size, height: size }, style]}>
      {SPOKE_INDEXES.map((spokeIndex) => (
        <View
          key={spokeIndex}
          style={[
            styles.spokeContainer,
            {
              top: size * 0.04,
              bottom: size * 0.04,
              transform: [{ rotate: `${spokeIndex * 45}deg` }],
            },
          ]}
        >
          <Animated.View
            style={[
              spokeStyle,
              {
                opacity: rotation.interpolate({
                  inputRange: ANIMATION_STEPS,
                  outputRange: getOpacitySequence(spokeIndex),
                }),
              },
            ]}
          />
        </View>
      ))}
    </View>
  );
});

const styles = StyleSheet.create({
  container: { alignItems: "center", justifyContent: "center" },
  spokeContainer: { position: "absolute", left: 0, right: 0, alignItems: "center" },
});
