import { createContext, useContext, useRef } from "react";
import type { GestureResponderEvent } from "react-native";
import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import { useGestureInfoStore } from "../../shell/gestureInfo";
import { holdOffer } from "./holdOffer";
import type { KeyTouches } from "./KeyTouches";

/** Of the page on which something is offered. */
export const HoldContext = createContext<KeyTouches["hold"] | null>(null);

interface Options {
  /** It may go with the tap: whoever taps twice does not mean what then comes to light. */
  mayGo?: boolean;
}

/**
 * For whatever is offered beside the keys: a word, a syllable, a sign. The finger that
 * has come down on it chooses it as it was then.
 */
export function useOffer(choose: () => void, { mayGo = false }: Options = {}) {
  const hold = useContext(HoldContext);
  if (!hold) throw new Error("useOffer must be used within a page of keys");
  const { touchPassing } = useGestureInfoStore().getState();
  const letGo = useRef(() => {});
  const press = () => {
    triggerInputMethodHaptic();
    choose();
  };
  return {
    onTouchStart({ nativeEvent }: GestureResponderEvent) {
      letGo.current = hold(nativeEvent, holdOffer(nativeEvent, press));
    },
    onTouchEnd({ nativeEvent }: GestureResponderEvent) {
      if (mayGo) touchPassing(nativeEvent);
    },
    // The list scrolls.
    onTouchCancel: () => letGo.current(),
    // A screen reader presses without a finger.
    onPress({ nativeEvent }: GestureResponderEvent) {
      if (!nativeEvent.changedTouches) press();
    },
  };
}
