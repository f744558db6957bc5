import type { ComponentPropsWithRef } from "react";
import { TextInput as NativeTextInput } from "react-native";
import { lightColors } from "../theme/colors";
import { mergeClasses } from "../theme/mergeClasses";

/**
 * Type of the instance in a ref to a `TextInput`. It has methods such as `focus()` and `blur()`.
 */
export type TextInputInstance = NativeTextInput;

/**
 * Text input whose font size, padding and colours don't depend on the device's settings, because
 * the main app's layouts need fixed values.
 */
export function TextInput({ className, ...props }: ComponentPropsWithRef<typeof NativeTextInput>) {
  return (
    <NativeTextInput
      className={mergeClasses("p-0", className)}
      allowFontScaling={false}
      // Android's default colour for placeholders is white in dark mode, which is unreadable on the
      // main app's light background.
      placeholderTextColor={lightColors.typography.tertiary}
      {...props}
    />
  );
}
