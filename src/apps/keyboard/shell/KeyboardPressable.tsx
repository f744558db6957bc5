import type { ComponentProps } from "react";
import { Pressable } from "react-native";

/**
 * Any button of the keyboard. Android's click sound stays off: it would be in the recording
 * that the button starts, and the keyboard has haptics of its own.
 */
export const KeyboardPressable = (props: ComponentProps<typeof Pressable>) => (
  <Pressable android_disableSound {...props} />
);
