import type { ComponentProps } from "react";
import { StyleSheet } from "react-native";
import { KeyboardIcon } from "../../../ui/icons/KeyboardIcon";
import { useActionButtonColors } from "./useActionButtonColors";

interface Props extends ComponentProps<typeof KeyboardIcon> {
  highlight?: boolean;
  disabled?: boolean;
}

export function ActionButtonIcon({ color, highlight, disabled, style, ...icon }: Props) {
  const { iconColor } = useActionButtonColors({ highlight, disabled });
  return <KeyboardIcon {...icon} color={color || iconColor} style={[styles.icon, style]} />;
}

const styles = StyleSheet.create({ icon: { width: 20, height: 20 } });
