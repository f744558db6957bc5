import type { ComponentProps } from "react";
import { Pressable } from "react-native";

/**
 * Base component of all keyboard buttons. Android's click sound is off, because the microphone
 * would record it when a button starts a dictation. The buttons use haptic feedback instead.
 */
export const KeyboardPressable = (props: ComponentProps<typeof Pressable>) => (
  <Pressable android_disableSound {...props} />
);
