import { createContext, type RefObject, useContext, useEffect, useRef } from "react";
import type { GestureResponderEvent, View } from "react-native";
import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import type { Point } from "../keys/findCellAt";
import type { TouchTarget } from "./createTargetPress";
import type { KeyTouchDispatcher } from "./KeyTouchDispatcher";

/** Touch dispatcher of the keyboard page that contains the targets. */
export const TouchDispatcherContext = createContext<KeyTouchDispatcher | null>(null);

/** Scrollable list that contains the targets. Those outside its visible area can't be touched. */
export const TouchTargetListContext = createContext<RefObject<View | null> | null>(null);

/**
 * Makes a candidate, syllable or symbol touchable. `KeyTouchDispatcher` finds it by its position:
 * while several fingers are down, Android sends all touches to the view under the first one. When
 * the finger lifts, the `onSelect` of the moment when it touched down is called, even after a
 * re-render.
 */
export function useTouchTarget(onSelect: () => void, { mayDisappear = false } = {}) {
  const touchDispatcher = useContext(TouchDispatcherContext);
  if (!touchDispatcher) throw new Error("useTouchTarget must be used within an InputMethodPage");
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
    // Handles presses without a touch, for example by a screen reader. `KeyTouchDispatcher` handles
    // touches.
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
  // `measure` calls back synchronously.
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
