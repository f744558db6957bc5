import { useState } from "react";
import type { GestureResponderEvent } from "react-native";
import { onForeground } from "../../foundation/onForeground";
import { useLatestRef } from "../hooks/useLatestRef";

type Handler = (event: GestureResponderEvent) => void;

/** In milliseconds and points: how far apart the taps of a double tap may be. */
const SOON = 400;
const NEAR = 24;

let last = { time: Number.NEGATIVE_INFINITY, pageX: 0, pageY: 0 };

/** The first tap may have been in another app, such as the keyboard, and have opened this one. */
let cameAt = Number.NEGATIVE_INFINITY;
onForeground(() => {
  cameAt = performance.now();
});

/** Whether this is the second half of a double tap. */
export function isSecondHalf({ nativeEvent }: GestureResponderEvent): boolean {
  // The touch's own time: a busy phone hears of it later.
  const { timestamp: time, changedTouches } = nativeEvent;
  const place = changedTouches?.[0];
  // A screen reader presses without a finger.
  if (!place) return false;
  const way = Math.hypot(place.pageX - last.pageX, place.pageY - last.pageY);
  const isSecond = time - last.time < SOON && way <= NEAR;
  // A third tap as quick is no more meant than the second.
  last = isSecond ? { ...last, time } : { time, pageX: place.pageX, pageY: place.pageY };
  return isSecond || performance.now() - cameAt < SOON;
}

/**
 * Leaves out the second half of a double tap: it meant what was there, and not what
 * the first tap has brought under the finger or made of the same control.
 */
export function useDoubleTapGuard(onPress: Handler | null | undefined): Handler {
  const latest = useLatestRef(onPress);
  const [press] = useState(
    (): Handler => (event) => {
      if (!isSecondHalf(event)) latest.current?.(event);
    },
  );
  return press;
}
