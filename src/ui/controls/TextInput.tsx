import type { ComponentPropsWithRef } from "react";
import { TextInput as NativeTextInput } from "react-native";
import { lightColors } from "../theme/colors";
import { mergeClasses } from "../theme/mergeClasses";

/** What a reference to a text box holds: it can take the focus, and give it away. */
export type TextInputInstance = NativeTextInput;

/**
 * Keeps its size, room and colours whatever the phone's are: the main app is drawn for
 * fixed ones.
 */
export function TextInput({ className, ...props }: ComponentPropsWithRef<typeof NativeTextInput>) {
  return (
    <NativeTextInput
      className={mergeClasses("p-0", className)}
      allowFontScaling={false}
      // A dark phone would write it in white.
      placeholderTextColor={lightColors.typography.tertiary}
      {...props}
    />
  );
}
