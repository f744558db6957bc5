import { useEffect, useState } from "react";
import { Animated, Easing, StyleSheet, View } from "react-native";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { startAnimationLoop } from "../../../../ui/motion";
import { useKeyboardColors } from "../../keyboardColors";
import { ANIMATION_SIZE } from "./getGuidePreviewHeight";

const KEYBOARD_WIDTH = 320;
const KEYBOARD_HEIGHT = (KEYBOARD_WIDTH * ANIMATION_SIZE.height) / ANIMATION_SIZE.width;
const KEYS_PER_ROW = [10, 9, 7];

/** Animation of a small keyboard on which a finger swipes between two pages. */
export function SwipeGuideAnimation({ height }: { height: number }) {
  const colors = useKeyboardColors();
  const { turnProgress, touchProgress } = useSwipeAnimation();
  const interpolatePageTurn = (from: number, to: number) =>
    turnProgress.interpolate({ inputRange: [0, 1], outputRange: [from, to] });
  return (
    <View
      style={[
        styles.keyboard,
        { backgroundColor: colors.background, transform: [{ scale: height / KEYBOARD_HEIGHT }] },
      ]}
    >
      <Animated.View
        style={[
          styles.page,
          { transform: [{ translateX: interpolatePageTurn(0, -KEYBOARD_WIDTH) }] },
        ]}
      >
        <View style={[styles.voice, { backgroundColor: colors.primary }]}>
          <KeyboardIcon name="microphone" width={22} height={22} color={colors.background} />
        </View>
      </Animated.View>
      <Animated.View
        style={[
          styles.page,
          { transform: [{ translateX: interpolatePageTurn(KEYBOARD_WIDTH, 0) }] },
        ]}
      >
        {KEYS_PER_ROW.map((keyCount) => (
          <View key={keyCount} style={styles.row}>
            {Array.from({ length: keyCount }, (_, index) => index).map((index) => (
              <View key={index} style={[styles.key, { backgroundColor: colors.key }]} />
            ))}
          </View>
        ))}
      </Animated.View>
      <View style={[styles.pill, { backgroundColor: colors.key }]}>
        <Animated.View
          style={[
            styles.selected,
            {
              backgroundColor: colors.guideSelection,
              transform: [{ translateX: interpolatePageTurn(0, 24) }],
            },
          ]}
        />
      </View>
      <Animated.View
        style={[
          styles.finger,
          {
            borderColor: colors.guideFingerRing,
            backgroundColor: colors.guideFinger,
            opacity: touchProgress,
            transform: [
              { translateX: interpolatePageTurn(214, 74) },
              { scale: touchProgress.interpolate({ inputRange: [0, 1], outputRange: [1.4, 1] }) },
            ],
          },
        ]}
      />
    </View>
  );
}

function useSwipeAnimation() {
  const [animatedValues] = useState(() => ({
    turnProgress: new Animated.Value(0),
    touchProgress: new Animated.Value(0),
  }));
  useEffect(() => {
    const animateTo = (value: Animated.Value, toValue: number, duration: number) =>
      Animated.timing(value, {
        toValue,
        duration,
        easing: Easing.inOut(Easing.cubic),
        useNativeDriver: true,
      });
    const createSwipeAnimations = (toValue: number) => [
      Animated.delay(700),
      animateTo(animatedValues.touchProgress, 1, 200),
      animateTo(animatedValues.turnProgress, toValue, 650),
      animateTo(animatedValues.touchProgress, 0, 200),
      Animated.delay(500),
    ];
    return startAnimationLoop(
      Animated.sequence([...createSwipeAnimations(1), ...createSwipeAnimations(0)]),
    );
  }, [animatedValues]);
  return animatedValues;
}

const styles = StyleSheet.create({
  keyboard: {
    width: KEYBOARD_WIDTH,
    height: KEYBOARD_HEIGHT,
    borderRadius: 14,
    overflow: "hidden",
  },
  page: {
    position: "absolute",
    top: 36,
    bottom: 12,
    width: KEYBOARD_WIDTH,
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
