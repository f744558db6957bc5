import { useState } from "react";
import type { GestureResponderEvent } from "react-native";
import { onForeground } from "../../foundation/onForeground";
import { useLatestRef } from "../hooks/useLatestRef";

type PressHandler = (event: GestureResponderEvent) => void;

/** In milliseconds and points: how far apart the taps of a double tap may be. */
const MAX_DOUBLE_TAP_DELAY_MS = 400;
const MAX_DOUBLE_TAP_DISTANCE = 24;

let lastTap = { time: Number.NEGATIVE_INFINITY, pageX: 0, pageY: 0 };

/** The first tap may have been in another app, such as the keyboard, and have opened this one. */
let foregroundTime = Number.NEGATIVE_INFINITY;
onForeground(() => {
  foregroundTime = performance.now();
});

/** Whether this is the second half of a double tap. */
export function detectDoubleTap({ nativeEvent }: GestureResponderEvent): boolean {
  // The touch's own time: a busy phone hears of it later.
  const { timestamp: time, changedTouches } = nativeEvent;
  const touch = changedTouches?.[0];
  // A screen reader presses without a finger.
  if (!touch) return false;
  const distance = Math.hypot(touch.pageX - lastTap.pageX, touch.pageY - lastTap.pageY);
  const isDoubleTap =
    time - lastTap.time < MAX_DOUBLE_TAP_DELAY_MS && distance <= MAX_DOUBLE_TAP_DISTANCE;
  // A third tap as quick is no more meant than the second.
  lastTap = isDoubleTap ? { ...lastTap, time } : { time, pageX: touch.pageX, pageY: touch.pageY };
  return isDoubleTap || performance.now() - foregroundTime < MAX_DOUBLE_TAP_DELAY_MS;
}

/**
 * Leaves out the second half of a double tap: it meant what was there, and not what
 * the first tap has brought under the finger or made of the same control.
 */
export function useDoubleTapGuard(onPress: PressHandler | null | undefined): PressHandler {
  const latestOnPress = useLatestRef(onPress);
  const [guardedPress] = useState(
    (): PressHandler => (event) => {
      if (!detectDoubleTap(event)) latestOnPress.current?.(event);
    },
  );
  return guardedPress;
}
