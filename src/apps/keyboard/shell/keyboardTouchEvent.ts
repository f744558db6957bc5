import type { GestureResponderEvent } from "react-native";
import { EventEmitter } from "../../../foundation/EventEmitter";

/**
 * Emits "buttonPress" when the user presses a button, before the button acts, so that a notice can
 * close first.
 */
export const keyboardTouchEvent = new EventEmitter<{ buttonPress: [] }>();

export const withButtonPressEvent =
  (handler: (event: GestureResponderEvent) => void) => (event: GestureResponderEvent) => {
    keyboardTouchEvent.emit("buttonPress");
    handler(event);
  };
