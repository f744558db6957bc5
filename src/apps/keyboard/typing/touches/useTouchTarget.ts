import { createContext, type RefObject, useContext, useEffect, useRef } from "react";
import type { GestureResponderEvent, View } from "react-native";
import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import type { Point } from "../keys/findCellAt";
import type { TouchTarget } from "./createTargetPress";
import type { KeyTouchDispatcher } from "./KeyTouchDispatcher";

/** Of the page on which something is offered. */
export const TouchDispatcherContext = createContext<KeyTouchDispatcher | null>(null);

/** What scrolls out of it is not there to be touched. */
export const TouchTargetListContext = createContext<RefObject<View | null> | null>(null);

/**
 * For whatever is offered beside the keys: a word, a syllable, a sign. The finger that
 * has come down on it chooses it as it was then. It is found by its place: while several
 * fingers are down, a phone tells the view under the first one of all.
 */
export function useTouchTarget(onSelect: () => void, { mayDisappear = false } = {}) {
  const touchDispatcher = useContext(TouchDispatcherContext);
  if (!touchDispatcher) throw new Error("useTouchTarget must be used within a page of keys");
  const listRef = useContext(TouchTargetListContext);
  const viewRef = useRef<View>(null);
  const selectWithHaptic = () => {
    triggerInputMethodHaptic();
    onSelect();
  };
  const targetRef = useLatestRef<TouchTarget>({
    createHitTest() {
      const bounds = measureBounds(viewRef);
      return (point) =>
        isInBounds(bounds, point) && (!listRef || isInBounds(measureBounds(listRef), point));
    },
    select: selectWithHaptic,
    mayDisappear,
  });
  useEffect(() => touchDispatcher.targets.add(targetRef), [touchDispatcher, targetRef]);
  return {
    ref: viewRef,
    // A screen reader presses without a finger.
    onPress({ nativeEvent }: GestureResponderEvent) {
      if (!nativeEvent.changedTouches) touchDispatcher.targets.selectTarget(targetRef);
    },
  };
}

interface Bounds {
  left: number;
  top: number;
  width: number;
  height: number;
}

function measureBounds(viewRef: RefObject<View | null>): Bounds | undefined {
  let bounds: Bounds | undefined;
  // Answers at once.
  viewRef.current?.measure((_x, _y, width, height, left, top) => {
    bounds = { left, top, width, height };
  });
  return bounds;
}

function isInBounds(bounds: Bounds | undefined, { x, y }: Point): boolean {
  if (!bounds) return false;
  const { left, top, width, height } = bounds;
  return x >= left && x <= left + width && y >= top && y <= top + height;
}
