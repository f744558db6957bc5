import type { ComponentProps } from "react";
import { Text } from "../../../ui/controls/Text";
import { useKeyboardColors } from "../keyboardColors";

/** For tips and notices, whose ground is dark in both schemes. */
export function TextOnDark({ style, ...textProps }: ComponentProps<typeof Text>) {
  const { textOnDark } = useKeyboardColors();
  return <Text {...textProps} style={[{ color: textOnDark }, style]} />;
}
