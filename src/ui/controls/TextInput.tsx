import type { ComponentPropsWithRef } from "react";
import { TextInput as NativeTextInput } from "react-native";

/** What a reference to a text box holds: it can take the focus, and give it away. */
export type TextBox = NativeTextInput;

/** Keeps its size whatever the phone's font scale: both apps' layouts are drawn for fixed text. */
export function TextInput(props: ComponentPropsWithRef<typeof NativeTextInput>) {
  return <NativeTextInput allowFontScaling={false} {...props} />;
}
