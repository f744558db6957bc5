/** @jsxImportSource react */
import { type ReactNode, useRef } from "react";
import { TextInput } from "react-native-web";
import WebScrollViewBase from "react-native-web/dist/exports/ScrollView/ScrollViewBase";

interface ResponderEvent {
  target: Element;
}
type EventHandler = (event: unknown) => void;
type ResponderPredicate = (event: ResponderEvent) => boolean;

interface Props {
  keyboardShouldPersistTaps?: boolean | "always" | "never" | "handled";
  onStartShouldSetResponderCapture: ResponderPredicate;
  onResponderRelease: (event: ResponderEvent) => void;
  onTouchStart: EventHandler;
  onTouchEnd: EventHandler;
  onScrollBeginDrag: EventHandler;
  onScroll: EventHandler;
}

const isOutsideFocusedField: ResponderPredicate = ({ target }) =>
  TextInput.State.currentlyFocusedField() !== null && !target.matches("input, textarea");

/**
 * Calls `onScrollBeginDrag` when the user starts to scroll.
 *
 * Scrolling begins with the first scroll event during a touch. From then on, the browser handles
 * the touch, and `onTouchEnd` is no longer called.
 */
function useScrollBeginDrag({ onTouchStart, onTouchEnd, onScroll, onScrollBeginDrag }: Props) {
  const isTouchedRef = useRef(false);
  return {
    onTouchStart: (event: unknown) => {
      isTouchedRef.current = true;
      onTouchStart(event);
    },
    onTouchEnd: (event: unknown) => {
      isTouchedRef.current = false;
      onTouchEnd(event);
    },
    onScroll: (event: unknown) => {
      if (isTouchedRef.current) onScrollBeginDrag(event);
      isTouchedRef.current = false;
      onScroll(event);
    },
  };
}

/**
 * A scroll view in which a tap outside the focused text field only closes the keyboard. As in React
 * Native, `keyboardShouldPersistTaps` can change this.
 */
export default function ScrollViewBase({ keyboardShouldPersistTaps, ...props }: Props): ReactNode {
  const persistTaps = keyboardShouldPersistTaps || "never";
  return (
    <WebScrollViewBase
      {...props}
      {...useScrollBeginDrag(props)}
      onStartShouldSetResponderCapture={(event: ResponderEvent) =>
        (persistTaps === "never" && isOutsideFocusedField(event)) ||
        props.onStartShouldSetResponderCapture(event)
      }
      onStartShouldSetResponder={(event: ResponderEvent) =>
        persistTaps === "handled" && isOutsideFocusedField(event)
      }
      onResponderRelease={(event: ResponderEvent) => {
        props.onResponderRelease(event);
        if (persistTaps !== "always" && persistTaps !== true && isOutsideFocusedField(event)) {
          TextInput.State.blurTextInput(TextInput.State.currentlyFocusedField());
        }
      }}
    />
  );
}
