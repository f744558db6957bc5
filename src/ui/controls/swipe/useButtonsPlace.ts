import { useRef, useState } from "react";
import type { View } from "react-native";

const TALLEST = 240;
const WHOLE = { top: 0, bottom: 0 };

/**
 * Buttons are as tall as their row. One that is taller than the screen would show
 * its captions to nobody: there, they stand beside the finger.
 */
export function useButtonsPlace() {
  const row = useRef<View>(null);
  const [place, setPlace] = useState<{ top: number; bottom?: number; height?: number }>(WHOLE);
  const placeAt = (y: number) =>
    row.current?.measure((_x, _y, _width, height, _pageX, pageY) => {
      const top = Math.min(Math.max(0, y - pageY - TALLEST / 2), height - TALLEST);
      setPlace(height > TALLEST ? { top, height: TALLEST } : WHOLE);
    });
  return { row, place, placeAt };
}
