import type { ComponentProps } from "react";
import { StyleSheet } from "react-native";
import { Text } from "../../../../ui/controls/Text";
import { useActionButtonColors } from "../../shell/useActionButtonColors";

interface Props extends ComponentProps<typeof Text> {
  highlight?: boolean;
  disabled?: boolean;
}

export function ActionButtonText({ highlight, disabled, style, ...textProps }: Props) {
  const { textColor } = useActionButtonColors({ highlight, disabled });
  return <Text {...textProps} style={[styles.text, { color: textColor }, style]} />;
}

const styles = StyleSheet.create({ text: { fontSize: 17, lineHeight: 22 } });
