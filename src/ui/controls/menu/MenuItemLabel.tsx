import { mergeClasses } from "../../theme/mergeClasses";
import { Label, type LabelProps } from "../Label";

export function MenuItemLabel({ className, ...labelProps }: LabelProps) {
  return (
    <Label {...labelProps} className={mergeClasses("shrink grow text-typography-700", className)} />
  );
}
