import { useState } from "react";
import { Animated, Easing, Keyboard, PanResponder, useWindowDimensions } from "react-native";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

/** In points per millisecond. */
const FAST = 0.5;
const LEAVE = 180;

const farOf = (height: number) => Math.min(140, 0.22 * height);

/** Whether a sheet that was let go there leaves. */
export const isDismissal = (height: number, way: number, speed: number): boolean =>
  way > 0.6 * farOf(height) || speed > FAST;

/** Lets a sheet be drawn down and away; `darkness` is that of what lies behind it. */
export function useSheetDrag(leave: () => void) {
  const { height } = useWindowDimensions();
  const latest = useLatestRef({ height, leave });
  const [{ offset, handlers }] = useState(() => {
    const offset = new Animated.Value(0);
    let start = 0;
    const goBack = () =>
      Animated.spring(offset, {
        toValue: 0,
        speed: 20,
        bounciness: 0,
        useNativeDriver: true,
      }).start();
    const { panHandlers } = PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onMoveShouldSetPanResponder: (_, { dx, dy }) => Math.abs(dy) > Math.abs(dx) && dy > 0.5,
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant() {
        Keyboard.dismiss();
        start = 0;
        offset.stopAnimation((value) => {
          start = value;
        });
      },
      onPanResponderMove: (_, { dy }) => offset.setValue(Math.max(0, start + dy)),
      onPanResponderRelease(_, { dy, vy }) {
        const { height } = latest.current;
        if (!isDismissal(height, Math.max(0, start + dy), vy)) return goBack();
        Animated.timing(offset, {
          toValue: height,
          duration: LEAVE,
          easing: Easing.out(Easing.cubic),
          useNativeDriver: true,
        }).start(({ finished }) => finished && latest.current.leave());
      },
      onPanResponderTerminate: goBack,
    });
    return { offset, handlers: panHandlers };
  });
  const darkness = offset.interpolate({
    inputRange: [0, 2 * farOf(height)],
    outputRange: [0.6, 0],
    extrapolate: "clamp",
  });
  return { offset, darkness, handlers };
}
