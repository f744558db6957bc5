import { useState } from "react";
import { type Animated, PanResponder } from "react-native";
import type { Drag } from "./useDrag";

/** A finger that rests so long on the handle means the row, not the list. */
const HOLD = 150;
const SLACK = 6;

export function useDragHandle(id: string, value: Animated.Value, drag: Drag) {
  const [handlers] = useState(() => {
    let timer: ReturnType<typeof setTimeout>;
    let isDragging = false;
    let start = 0;
    let way = 0;
    const end = (isDrop: boolean) => {
      clearTimeout(timer);
      if (isDragging) drag.end(isDrop);
      isDragging = false;
    };
    return PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderGrant() {
        way = 0;
        timer = setTimeout(() => {
          start = way;
          isDragging = drag.begin(id, value);
        }, HOLD);
      },
      onPanResponderMove(_, { dx, dy }) {
        way = dy;
        if (isDragging) drag.move(dy - start);
        else if (Math.hypot(dx, dy) > SLACK) clearTimeout(timer);
      },
      onPanResponderTerminationRequest: () => !isDragging,
      onPanResponderRelease: () => end(true),
      onPanResponderTerminate: () => end(false),
    }).panHandlers;
  });
  return handlers;
}
