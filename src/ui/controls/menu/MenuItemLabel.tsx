import { mergeClasses } from "../../theme/mergeClasses";
import { Label, type LabelProps } from "../Label";

export function MenuItemLabel({ className, ...label }: LabelProps) {
  return (
    <Label {...label} className={mergeClasses("shrink grow text-typography-700", className)} />
  );
}
