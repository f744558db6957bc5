/** @jsxImportSource react */
import { type ReactNode, useRef } from "react";
import { TextInput } from "react-native-web";
import WebScrollViewBase from "react-native-web/dist/exports/ScrollView/ScrollViewBase";

interface ResponderEvent {
  target: Element;
}
type Tell = (event: unknown) => void;
type Question = (event: ResponderEvent) => boolean;

interface Props {
  keyboardShouldPersistTaps?: boolean | "always" | "never" | "handled";
  onStartShouldSetResponderCapture: Question;
  onResponderRelease: (event: ResponderEvent) => void;
  onTouchStart: Tell;
  onTouchEnd: Tell;
  onScrollBeginDrag: Tell;
  onScroll: Tell;
}

const isBesideField: Question = ({ target }) =>
  TextInput.State.currentlyFocusedField() !== null && !target.matches("input, textarea");

/**
 * Tells when a finger begins to scroll: the browser then takes the touch away from the
 * views, and one that is lifted before has scrolled nothing.
 */
function useDrag({ onTouchStart, onTouchEnd, onScroll, onScrollBeginDrag }: Props) {
  const isTouched = useRef(false);
  return {
    onTouchStart: (event: unknown) => {
      isTouched.current = true;
      onTouchStart(event);
    },
    onTouchEnd: (event: unknown) => {
      isTouched.current = false;
      onTouchEnd(event);
    },
    onScroll: (event: unknown) => {
      if (isTouched.current) onScrollBeginDrag(event);
      isTouched.current = false;
      onScroll(event);
    },
  };
}

/**
 * A tap beside the field that is written in closes the keyboard and presses
 * nothing, unless `keyboardShouldPersistTaps` says otherwise.
 */
export default function ScrollViewBase({ keyboardShouldPersistTaps, ...props }: Props): ReactNode {
  const taps = keyboardShouldPersistTaps || "never";
  return (
    <WebScrollViewBase
      {...props}
      {...useDrag(props)}
      onStartShouldSetResponderCapture={(event: ResponderEvent) =>
        (taps === "never" && isBesideField(event)) || props.onStartShouldSetResponderCapture(event)
      }
      onStartShouldSetResponder={(event: ResponderEvent) =>
        taps === "handled" && isBesideField(event)
      }
      onResponderRelease={(event: ResponderEvent) => {
        props.onResponderRelease(event);
        if (taps !== "always" && taps !== true && isBesideField(event)) {
          TextInput.State.blurTextInput(TextInput.State.currentlyFocusedField());
        }
      }}
    />
  );
}
