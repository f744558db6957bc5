import type { ComponentPropsWithRef } from "react";
import { TextInput as NativeTextInput } from "react-native";
import { lightColors } from "../theme/colors";

/** What a reference to a text box holds: it can take the focus, and give it away. */
export type TextBox = NativeTextInput;

/** Keeps its size and colours whatever the phone's are: the main app is drawn for fixed ones. */
export function TextInput(props: ComponentPropsWithRef<typeof NativeTextInput>) {
  return (
    <NativeTextInput
      allowFontScaling={false}
      // A dark phone would write it in white.
      placeholderTextColor={lightColors.typography.tertiary}
      {...props}
    />
  );
}
