import { useState } from "react";
import type { GestureResponderEvent } from "react-native";
import { onForeground } from "../../foundation/onForeground";
import { useLatestRef } from "../hooks/useLatestRef";

type PressHandler = (event: GestureResponderEvent) => void;

/** Maximum time and distance (in points) between the two taps of a double tap. */
const MAX_DOUBLE_TAP_DELAY_MS = 400;
const MAX_DOUBLE_TAP_DISTANCE = 24;

let lastTap = { time: Number.NEGATIVE_INFINITY, pageX: 0, pageY: 0 };

/**
 * Time at which the app last came to the foreground. Taps shortly after that are ignored, because
 * they may be the second tap of a double tap that opened the app, for example from the keyboard.
 */
let foregroundTime = Number.NEGATIVE_INFINITY;
onForeground(() => {
  foregroundTime = performance.now();
});

/**
 * Returns whether to ignore this tap, because it is the second one of a double tap or the app has
 * only just come to the foreground. Records the tap for the next call.
 */
export function detectDoubleTap({ nativeEvent }: GestureResponderEvent): boolean {
  // Use the timestamp of the touch instead of the current time, because a busy device delivers
  // events late.
  const { timestamp: time, changedTouches } = nativeEvent;
  const touch = changedTouches?.[0];
  // A press by a screen reader has no touch, and is never part of a double tap.
  if (!touch) return false;
  const distance = Math.hypot(touch.pageX - lastTap.pageX, touch.pageY - lastTap.pageY);
  const isDoubleTap =
    time - lastTap.time < MAX_DOUBLE_TAP_DELAY_MS && distance <= MAX_DOUBLE_TAP_DISTANCE;
  // Record the time of the second tap, too, so that a third quick tap is also ignored.
  lastTap = isDoubleTap ? { ...lastTap, time } : { time, pageX: touch.pageX, pageY: touch.pageY };
  return isDoubleTap || performance.now() - foregroundTime < MAX_DOUBLE_TAP_DELAY_MS;
}

/**
 * Returns a press handler that ignores the second tap of a double tap. The first tap may have
 * changed or replaced the element, so the second one could trigger an unintended action.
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
