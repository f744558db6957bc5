import { useRef, useState } from "react";
import type { View } from "react-native";

const MAX_BUTTON_HEIGHT = 240;
const FULL_HEIGHT_POSITION = { top: 0, bottom: 0 };

/**
 * Calculates the position of the buttons behind a row. They are as tall as the row, up to
 * `MAX_BUTTON_HEIGHT`. In a taller row, they are next to the user's finger, because they could
 * otherwise be off-screen.
 */
export function useSwipeButtonPosition() {
  const rowRef = useRef<View>(null);
  const [position, setPosition] = useState<{ top: number; bottom?: number; height?: number }>(
    FULL_HEIGHT_POSITION,
  );
  const alignWithTouch = (touchY: number) =>
    rowRef.current?.measure((_x, _y, _width, height, _pageX, pageY) => {
      const top = Math.min(
        Math.max(0, touchY - pageY - MAX_BUTTON_HEIGHT / 2),
        height - MAX_BUTTON_HEIGHT,
      );
      setPosition(
        height > MAX_BUTTON_HEIGHT ? { top, height: MAX_BUTTON_HEIGHT } : FULL_HEIGHT_POSITION,
      );
    });
  return { rowRef, position, alignWithTouch };
}
