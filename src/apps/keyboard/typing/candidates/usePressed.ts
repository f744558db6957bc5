import { useRef } from "react";
import type { GestureResponderEvent } from "react-native";

/** A finger chooses what it came down on: another word may come to that place before it leaves. */
export function usePressed<T>(shown: T, choose: (pressed: T) => void) {
  const pressed = useRef(shown);
  return {
    onPressIn: () => {
      pressed.current = shown;
    },
    // A screen reader presses without a finger.
    onPress: ({ nativeEvent }: GestureResponderEvent) =>
      choose(nativeEvent.changedTouches ? pressed.current : shown),
  };
}
