/** @jsxImportSource react */
import type { ReactNode } from "react";
import { TextInput } from "react-native-web";
import WebScrollViewBase from "react-native-web/dist/exports/ScrollView/ScrollViewBase";

interface ResponderEvent {
  target: Element;
}
type Question = (event: ResponderEvent) => boolean;

interface Props {
  keyboardShouldPersistTaps?: boolean | "always" | "never" | "handled";
  onStartShouldSetResponderCapture: Question;
  onResponderRelease: (event: ResponderEvent) => void;
}

const isBesideField: Question = ({ target }) =>
  TextInput.State.currentlyFocusedField() !== null && !target.matches("input, textarea");

/**
 * A tap beside the field that is written in closes the keyboard and presses
 * nothing, unless `keyboardShouldPersistTaps` says otherwise.
 */
export default function ScrollViewBase({ keyboardShouldPersistTaps, ...props }: Props): ReactNode {
  const taps = keyboardShouldPersistTaps || "never";
  return (
    <WebScrollViewBase
      {...props}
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
