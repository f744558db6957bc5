import type { ComponentProps } from "react";
import { Pressable } from "react-native";

/**
 * Base of all buttons of the keyboard. Android's click sound is off, because it would be audible in
 * the recording that a button starts. The keyboard has its own haptic feedback.
 */
export const KeyboardPressable = (props: ComponentProps<typeof Pressable>) => (
  <Pressable android_disableSound {...props} />
);
