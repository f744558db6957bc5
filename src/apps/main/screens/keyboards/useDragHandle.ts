import { useState } from "react";
import { type Animated, PanResponder } from "react-native";
import type { DragController } from "./useDragToReorder";

/**
 * Long-press delay before a row can be dragged. If the finger moves too far before that, the drag
 * doesn't start.
 */
const LONG_PRESS_DELAY_MS = 150;
const MAX_LONG_PRESS_MOVEMENT = 6;

export function useDragHandle(
  id: string,
  animatedTop: Animated.Value,
  dragController: DragController,
) {
  const [handlers] = useState(() => {
    let timer: ReturnType<typeof setTimeout>;
    let isDragging = false;
    let startDistance = 0;
    let distance = 0;
    const endDrag = (isDropped: boolean) => {
      clearTimeout(timer);
      if (isDragging) dragController.end(isDropped);
      isDragging = false;
    };
    return PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderGrant() {
        distance = 0;
        timer = setTimeout(() => {
          startDistance = distance;
          isDragging = dragController.startDrag(id, animatedTop);
        }, LONG_PRESS_DELAY_MS);
      },
      onPanResponderMove(_, { dx, dy }) {
        distance = dy;
        if (isDragging) dragController.moveDrag(dy - startDistance);
        else if (Math.hypot(dx, dy) > MAX_LONG_PRESS_MOVEMENT) clearTimeout(timer);
      },
      onPanResponderTerminationRequest: () => !isDragging,
      onPanResponderRelease: () => endDrag(true),
      onPanResponderTerminate: () => endDrag(false),
    }).panHandlers;
  });
  return handlers;
}
