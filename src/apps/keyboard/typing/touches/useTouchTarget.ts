import { createContext, type RefObject, useContext, useEffect, useRef } from "react";
import type { GestureResponderEvent, View } from "react-native";
import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import type { Point } from "../keys/findCellAt";
import type { TouchTarget } from "./createTargetPress";
import type { KeyTouchDispatcher } from "./KeyTouchDispatcher";

/** Touch dispatcher of the typing page that contains the targets. */
export const TouchDispatcherContext = createContext<KeyTouchDispatcher | null>(null);

/**
 * Scrollable list that contains the targets. Targets outside the list's visible area can't be
 * touched.
 */
export const TouchTargetListContext = createContext<RefObject<View | null> | null>(null);

/**
 * Makes a candidate, syllable or symbol touchable. `KeyTouchDispatcher` finds the target by its
 * position, because React Native on Android sends all touches to the view under the first finger
 * while several fingers are down. When the finger lifts, the `onSelect` from the time of the
 * touch-down is called, even if the component has re-rendered since then.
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
  useEffect(() => touchDispatcher.targets.addTarget(targetRef), [touchDispatcher, targetRef]);
  return {
    ref: viewRef,
    // Handles presses by accessibility services, which send no touch events. Touches are handled by
    // `KeyTouchDispatcher`.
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
  // `measure` calls its callback synchronously, so `bounds` is set before this function returns.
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
