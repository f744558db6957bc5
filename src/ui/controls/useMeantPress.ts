import { useState } from "react";
import type { GestureResponderEvent } from "react-native";
import { useLatestRef } from "../hooks/useLatestRef";

type Handler = (event: GestureResponderEvent) => void;

/** In milliseconds and points: how far apart the taps of a double tap may be. */
const SOON = 400;
const NEAR = 24;

/** A screen reader presses without a finger. */
const NOWHERE = { pageX: Number.NaN, pageY: Number.NaN };

let last = { control: {}, time: 0, place: NOWHERE };

/**
 * Leaves out the second half of a double tap that began on another control: it
 * meant what was there, and not what the first tap has brought under the finger.
 */
export function useMeantPress(onPress: Handler | null | undefined): Handler {
  const latest = useLatestRef(onPress);
  const [press] = useState((): Handler => {
    const control = {};
    return (event) => {
      // The touch's own time: a busy phone hears of it later.
      const { timestamp: time, changedTouches } = event.nativeEvent;
      const place = changedTouches?.[0] ?? NOWHERE;
      const way = Math.hypot(place.pageX - last.place.pageX, place.pageY - last.place.pageY);
      if (control !== last.control && time - last.time < SOON && way <= NEAR) {
        // A third tap as quick is no more meant than the second.
        last.time = time;
        return;
      }
      last = { control, time, place };
      latest.current?.(event);
    };
  });
  return press;
}
