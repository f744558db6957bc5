import { mergeClasses } from "../../theme/mergeClasses";
import { Label, type LabelProps } from "../Label";
import { useFabSize } from "./fabSize";

export function FabLabel({ className, ...labelProps }: LabelProps) {
  const size = useFabSize();
  return (
    <Label
      size={size}
      {...labelProps}
      className={mergeClasses("mx-2 text-left text-typography-50 tracking-wide", className)}
    />
  );
}
