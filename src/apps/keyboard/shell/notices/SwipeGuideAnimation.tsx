import { useEffect, useState } from "react";
import { Animated, Easing, StyleSheet, View } from "react-native";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { startLoop } from "../../../../ui/motion";
import { useKeyboardColors } from "../../keyboardColors";
import { GUIDE_SIZE } from "./previewHeight";

const WIDTH = 320;
const HEIGHT = (WIDTH * GUIDE_SIZE.height) / GUIDE_SIZE.width;
const KEY_ROWS = [10, 9, 7];

/** A small keyboard whose pages a finger turns to and fro. */
export function SwipeGuideAnimation({ height }: { height: number }) {
  const colors = useKeyboardColors();
  const { turn, touch } = useSwipes();
  const between = (from: number, to: number) =>
    turn.interpolate({ inputRange: [0, 1], outputRange: [from, to] });
  return (
    <View
      style={[
        styles.keyboard,
        { backgroundColor: colors.ground, transform: [{ scale: height / HEIGHT }] },
      ]}
    >
      <Animated.View style={[styles.page, { transform: [{ translateX: between(0, -WIDTH) }] }]}>
        <View style={[styles.voice, { backgroundColor: colors.strong }]}>
          <KeyboardIcon name="microphone" width={22} height={22} color={colors.ground} />
        </View>
      </Animated.View>
      <Animated.View style={[styles.page, { transform: [{ translateX: between(WIDTH, 0) }] }]}>
        {KEY_ROWS.map((keys) => (
          <View key={keys} style={styles.row}>
            {Array.from({ length: keys }, (_, place) => place).map((place) => (
              <View key={place} style={[styles.key, { backgroundColor: colors.key }]} />
            ))}
          </View>
        ))}
      </Animated.View>
      <View style={[styles.pill, { backgroundColor: colors.key }]}>
        <Animated.View
          style={[
            styles.selected,
            { backgroundColor: colors.guideSelection, transform: [{ translateX: between(0, 24) }] },
          ]}
        />
      </View>
      <Animated.View
        style={[
          styles.finger,
          {
            borderColor: colors.guideFingerRing,
            backgroundColor: colors.guideFinger,
            opacity: touch,
            transform: [
              { translateX: between(214, 74) },
              { scale: touch.interpolate({ inputRange: [0, 1], outputRange: [1.4, 1] }) },
            ],
          },
        ]}
      />
    </View>
  );
}

function useSwipes() {
  const [values] = useState(() => ({ turn: new Animated.Value(0), touch: new Animated.Value(0) }));
  useEffect(() => {
    const to = (value: Animated.Value, toValue: number, duration: number) =>
      Animated.timing(value, {
        toValue,
        duration,
        easing: Easing.inOut(Easing.cubic),
        useNativeDriver: true,
      });
    const swipe = (toValue: number) => [
      Animated.delay(700),
      to(values.touch, 1, 200),
      to(values.turn, toValue, 650),
      to(values.touch, 0, 200),
      Animated.delay(500),
    ];
    return startLoop(Animated.sequence([...swipe(1), ...swipe(0)]));
  }, [values]);
  return values;
}

const styles = StyleSheet.create({
  keyboard: { width: WIDTH, height: HEIGHT, borderRadius: 14, overflow: "hidden" },
  page: {
    position: "absolute",
    top: 36,
    bottom: 12,
    width: WIDTH,
    alignItems: "center",
    justifyContent: "center",
    gap: 8,
  },
  voice: {
    width: 96,
    height: 40,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 20,
  },
  row: { flexDirection: "row", gap: 6 },
  key: { width: 24, height: 28, borderRadius: 5 },
  pill: { position: "absolute", top: 10, right: 14, width: 52, height: 18, borderRadius: 9 },
  selected: { width: 24, height: 14, marginTop: 2, marginLeft: 2, borderRadius: 7 },
  finger: {
    position: "absolute",
    top: 82,
    left: 0,
    width: 32,
    height: 32,
    borderWidth: 2,
    borderRadius: 16,
  },
});
