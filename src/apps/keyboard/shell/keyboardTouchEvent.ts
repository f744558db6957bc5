import type { GestureResponderEvent } from "react-native";
import { EventEmitter } from "../../../foundation/EventEmitter";

/**
 * Emits "buttonPress" when the user presses a control such as the voice button or an
 * `ActionButton`, so that notices can close.
 */
export const keyboardTouchEvent = new EventEmitter<{ buttonPress: [] }>();

export const withButtonPressEvent =
  (handler: (event: GestureResponderEvent) => void) => (event: GestureResponderEvent) => {
    keyboardTouchEvent.emit("buttonPress");
    handler(event);
  };
