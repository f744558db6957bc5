import { createContext, type RefObject, useContext, useEffect, useRef } from "react";
import type { GestureResponderEvent, View } from "react-native";
import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import type { Point } from "../keys/findCell";
import type { TouchTarget } from "./createTargetPress";
import type { KeyTouches } from "./KeyTouches";

/** Of the page on which something is offered. */
export const TouchesContext = createContext<KeyTouches | null>(null);

/** What scrolls out of it is not there to be touched. */
export const OfferListContext = createContext<RefObject<View | null> | null>(null);

/**
 * For whatever is offered beside the keys: a word, a syllable, a sign. The finger that
 * has come down on it chooses it as it was then. It is found by its place: while several
 * fingers are down, a phone tells the view under the first one of all.
 */
export function useTouchTarget(choose: () => void, { mayGo = false } = {}) {
  const touches = useContext(TouchesContext);
  if (!touches) throw new Error("useOffer must be used within a page of keys");
  const list = useContext(OfferListContext);
  const view = useRef<View>(null);
  const press = () => {
    triggerInputMethodHaptic();
    choose();
  };
  const offer = useLatestRef<TouchTarget>({
    locate() {
      const area = measure(view);
      return (point) => isIn(area, point) && (!list || isIn(measure(list), point));
    },
    choose: press,
    mayGo,
  });
  useEffect(() => touches.targets.add(offer), [touches, offer]);
  return {
    ref: view,
    // A screen reader presses without a finger.
    onPress({ nativeEvent }: GestureResponderEvent) {
      if (!nativeEvent.changedTouches) touches.targets.choose(offer);
    },
  };
}

interface Area {
  left: number;
  top: number;
  width: number;
  height: number;
}

function measure(view: RefObject<View | null>): Area | undefined {
  let area: Area | undefined;
  // Answers at once.
  view.current?.measure((_x, _y, width, height, left, top) => {
    area = { left, top, width, height };
  });
  return area;
}

function isIn(area: Area | undefined, { x, y }: Point): boolean {
  if (!area) return false;
  const { left, top, width, height } = area;
  return x >= left && x <= left + width && y >= top && y <= top + height;
}
