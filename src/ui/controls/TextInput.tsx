import type { ComponentPropsWithRef } from "react";
import { TextInput as NativeTextInput } from "react-native";
import { lightColors } from "../theme/colors";
import { mergeClasses } from "../theme/mergeClasses";

/** The instance that a ref to a `TextInput` contains, with `focus()` and `blur()`. */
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
      // In dark mode, Android's default placeholder colour is white.
      placeholderTextColor={lightColors.typography.tertiary}
      {...props}
    />
  );
}
