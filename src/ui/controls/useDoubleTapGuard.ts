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
 * Time at which the app last came to the foreground. The first tap of a double tap may have been in
 * another app, such as the keyboard, and have opened this app.
 */
let foregroundTime = Number.NEGATIVE_INFINITY;
onForeground(() => {
  foregroundTime = performance.now();
});

/** Whether this tap is the second one of a double tap. Records the tap for the next call. */
export function detectDoubleTap({ nativeEvent }: GestureResponderEvent): boolean {
  // Uses the time of the touch itself, because a busy device delivers the event late.
  const { timestamp: time, changedTouches } = nativeEvent;
  const touch = changedTouches?.[0];
  // A press by a screen reader has no touch.
  if (!touch) return false;
  const distance = Math.hypot(touch.pageX - lastTap.pageX, touch.pageY - lastTap.pageY);
  const isDoubleTap =
    time - lastTap.time < MAX_DOUBLE_TAP_DELAY_MS && distance <= MAX_DOUBLE_TAP_DISTANCE;
  // A third quick tap counts as a second one, too.
  lastTap = isDoubleTap ? { ...lastTap, time } : { time, pageX: touch.pageX, pageY: touch.pageY };
  return isDoubleTap || performance.now() - foregroundTime < MAX_DOUBLE_TAP_DELAY_MS;
}

/**
 * Returns a press handler that ignores the second tap of a double tap. The first tap may have
 * changed the element or put another one in its place, and the user didn't mean to press that.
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
