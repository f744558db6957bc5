import type { GestureResponderEvent } from "react-native";
import { EventEmitter } from "../../../foundation/EventEmitter";

/**
 * Emits "buttonPress" just before a pressed button performs its action, so that a notice can close
 * first.
 */
export const keyboardTouchEvent = new EventEmitter<{ buttonPress: [] }>();

export const withButtonPressEvent =
  (handler: (event: GestureResponderEvent) => void) => (event: GestureResponderEvent) => {
    keyboardTouchEvent.emit("buttonPress");
    handler(event);
  };
