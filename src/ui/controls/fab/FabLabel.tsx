import { mergeClasses } from "../../theme/mergeClasses";
import { Label, type LabelProps } from "../Label";
import { useFabSize } from "./fabSize";

export function FabLabel({ className, ...label }: LabelProps) {
  const size = useFabSize();
  return (
    <Label
      size={size}
      {...label}
      className={mergeClasses("mx-2 text-left text-typography-50 tracking-wide", className)}
    />
  );
}
