import type { ComponentProps } from "react";
import { Text } from "../../../ui/controls/Text";
import { useKeyboardColors } from "../keyboardColors";

/** Text for tips and notices, whose background is dark in both colour schemes. */
export function TextOnDark({ style, ...textProps }: ComponentProps<typeof Text>) {
  const { textOnDark } = useKeyboardColors();
  return <Text {...textProps} style={[{ color: textOnDark }, style]} />;
}
