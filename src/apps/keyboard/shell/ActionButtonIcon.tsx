import type { ComponentProps } from "react";
import { KeyboardIcon } from "../../../ui/icons/KeyboardIcon";
import { useActionButtonColors } from "./useActionButtonColors";

interface Props extends ComponentProps<typeof KeyboardIcon> {
  highlight?: boolean;
  disabled?: boolean;
}

export function ActionButtonIcon({ color, highlight, disabled, ...icon }: Props) {
  const { iconColor } = useActionButtonColors({ highlight, disabled });
  return <KeyboardIcon width={20} height={20} {...icon} color={color || iconColor} />;
}
