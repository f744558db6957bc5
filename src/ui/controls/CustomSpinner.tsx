import { memo, useEffect, useState } from "react";
import { Animated, Easing, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { startLoop } from "../motion";
import { darkColors, lightColors } from "../theme/colors";
import { useTheme } from "../theme/useTheme";

interface Props {
  size?: number;
  /** Any colour makes the spokes light, for a ground that is dark in both schemes. */
  color?: string;
  style?: StyleProp<ViewStyle>;
}

const SPOKES = [0, 1, 2, 3, 4, 5, 6, 7];
const TURN = 1000;
/** From the bright spoke back through its tail. */
const TAIL = [1, 0.85, 0.7, 0.55, 0.4, 0.25, 0.15, 0.08];

const STEPS = [...SPOKES, SPOKES.length];
const opacitiesOf = (place: number) =>
  STEPS.map((step) => TAIL[(step - place + SPOKES.length) % SPOKES.length] as number);

export const CustomSpinner = memo(function CustomSpinner({ size = 38, color, style }: Props) {
  const { isDarkMode } = useTheme();
  const [turn] = useState(() => new Animated.Value(0));
  useEffect(
    () =>
      startLoop(
        Animated.timing(turn, {
          toValue: SPOKES.length,
          duration: TURN,
          easing: Easing.linear,
          useNativeDriver: false,
        }),
      ),
    [turn],
  );

  const spoke = {
    width: size * 0.1,
    height: size * 0.28,
    borderRadius: size * 0.1,
    backgroundColor: (color || isDarkMode ? darkColors : lightColors).typography.main,
  };
  return (
    <View style={[styles.box, { width: size, height: size }, style]}>
      {SPOKES.map((place) => (
        <View
          key={place}
          style={[
            styles.holder,
            { top: size * 0.04, bottom: size * 0.04, transform: [{ rotate: `${place * 45}deg` }] },
          ]}
        >
          <Animated.View
            style={[
              spoke,
              { opacity: turn.interpolate({ inputRange: STEPS, outputRange: opacitiesOf(place) }) },
            ]}
          />
        </View>
      ))}
    </View>
  );
});

const styles = StyleSheet.create({
  box: { alignItems: "center", justifyContent: "center" },
  holder: { position: "absolute", left: 0, right: 0, alignItems: "center" },
});
