import type { GestureResponderEvent } from "react-native";
import { EventEmitter } from "../../../foundation/EventEmitter";

/** A button says that it is pressed before it acts, so that a notice can make way for it. */
export const keyboardTouchEvent = new EventEmitter<{ buttonPress: [] }>();

export const withButtonPressEvent =
  (handler: (event: GestureResponderEvent) => void) => (event: GestureResponderEvent) => {
    keyboardTouchEvent.emit("buttonPress");
    handler(event);
  };
