import type { ComponentProps } from "react";
import { TextInput as NativeTextInput } from "react-native";

/** Keeps its size whatever the phone's font scale: both apps' layouts are drawn for fixed text. */
export function TextInput(props: ComponentProps<typeof NativeTextInput>) {
  return <NativeTextInput allowFontScaling={false} {...props} />;
}
