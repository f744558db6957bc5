import { useRef } from "react";

/** A finger chooses what it came down on: another word may come to that place before it leaves. */
export function usePressed<T>(shown: T, choose: (pressed: T) => void) {
  const pressed = useRef<{ shown: T } | null>(null);
  return {
    onPressIn: () => {
      pressed.current = { shown };
    },
    onPress: () => {
      // A screen reader presses without a finger.
      choose((pressed.current ?? { shown }).shown);
      pressed.current = null;
    },
  };
}
