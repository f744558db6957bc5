import { useEffect, useRef } from "react";
import { Animated, View } from "react-native";
import { startAnimationLoop } from "../../../../ui/motion";

const SLIDE_DURATION_MS = 900;

/**
 * Illustration of a picture-in-picture window that repeatedly slides off the edge of a phone's
 * screen and back.
 */
export function KeepActivePipPreview() {
  const position = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    const createSlideAnimation = (toValue: number) =>
      Animated.timing(position, {
        toValue,
        duration: SLIDE_DURATION_MS,
        delay: SLIDE_DURATION_MS,
        useNativeDriver: true,
      });
    return startAnimationLoop(
      Animated.sequence([createSlideAnimation(1), createSlideAnimation(0)]),
    );
  }, [position]);
  const translateX = position.interpolate({ inputRange: [0, 1], outputRange: [0, 26] });
  return (
    <View className="h-[120px] w-[120px] items-center justify-end overflow-hidden rounded-2xl bg-background-100">
      <View className="h-[104px] w-16 overflow-hidden rounded-t-2xl border-2 border-typography-secondary border-b-0 bg-background-main">
        <Animated.View style={{ transform: [{ translateX }], marginTop: 44, marginLeft: 28 }}>
          <View className="h-9 w-7 rounded-md bg-primary-main" />
        </Animated.View>
      </View>
    </View>
  );
}
