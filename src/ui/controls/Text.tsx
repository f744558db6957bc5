import type { ComponentProps } from "react";
import { Text as NativeText } from "react-native";

/** Keeps its size whatever the phone's font scale: both apps' layouts are drawn for fixed text. */
export function Text(props: ComponentProps<typeof NativeText>) {
  return <NativeText allowFontScaling={false} {...props} />;
}
