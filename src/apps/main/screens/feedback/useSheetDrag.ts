import { useState } from "react";
import { Animated, Easing, Keyboard, PanResponder, useWindowDimensions } from "react-native";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

/** Minimum velocity at which even a short swipe closes the sheet, in points per millisecond. */
const MIN_CLOSE_VELOCITY = 0.5;
const CLOSE_DURATION_MS = 180;

const getDragRange = (height: number) => Math.min(140, 0.22 * height);

/**
 * Whether the sheet should close if the user releases it after this drag distance and at this
 * velocity.
 */
export const shouldCloseSheet = (height: number, distance: number, velocity: number): boolean =>
  distance > 0.6 * getDragRange(height) || velocity > MIN_CLOSE_VELOCITY;

/** Lets the user drag a sheet down to close it. The backdrop fades out at the same time. */
export function useSheetDrag(onClose: () => void) {
  const { height } = useWindowDimensions();
  const latestValues = useLatestRef({ height, onClose });
  const [{ offset, handlers }] = useState(() => {
    const offset = new Animated.Value(0);
    let startOffset = 0;
    const snapBack = () =>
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
        startOffset = 0;
        offset.stopAnimation((value) => {
          startOffset = value;
        });
      },
      onPanResponderMove: (_, { dy }) => offset.setValue(Math.max(0, startOffset + dy)),
      onPanResponderRelease(_, { dy, vy }) {
        const { height } = latestValues.current;
        if (!shouldCloseSheet(height, Math.max(0, startOffset + dy), vy)) return snapBack();
        Animated.timing(offset, {
          toValue: height,
          duration: CLOSE_DURATION_MS,
          easing: Easing.out(Easing.cubic),
          useNativeDriver: true,
        }).start(({ finished }) => finished && latestValues.current.onClose());
      },
      onPanResponderTerminate: snapBack,
    });
    return { offset, handlers: panHandlers };
  });
  const backdropOpacity = offset.interpolate({
    inputRange: [0, 2 * getDragRange(height)],
    outputRange: [0.6, 0],
    extrapolate: "clamp",
  });
  return { offset, backdropOpacity, handlers };
}
