import type { ComponentProps } from "react";
import { Pressable } from "react-native";

/**
 * Base component of the keyboard's buttons, except for the typing keys. Android's click sound is
 * off, because the microphone would record it when a button starts a dictation. Most buttons use
 * haptic feedback instead.
 */
export const KeyboardPressable = (props: ComponentProps<typeof Pressable>) => (
  <Pressable android_disableSound {...props} />
);
