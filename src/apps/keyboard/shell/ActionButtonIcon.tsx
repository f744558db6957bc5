import type { ComponentProps } from "react";
import { KeyboardIcon } from "../../../ui/icons/KeyboardIcon";
import { useActionButtonColors } from "./useActionButtonColors";

interface Props extends ComponentProps<typeof KeyboardIcon> {
  highlight?: boolean;
  disabled?: boolean;
}

export function ActionButtonIcon({ color, highlight, disabled, ...iconProps }: Props) {
  const { iconColor } = useActionButtonColors({ highlight, disabled });
  return <KeyboardIcon width={20} height={20} {...iconProps} color={color || iconColor} />;
}
