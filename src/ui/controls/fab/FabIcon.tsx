import type { AppIcon, AppIconProps } from "../../icons/AppIconSet";
import { mergeClasses } from "../../theme/mergeClasses";

export function FabIcon({ as: Icon, className, ...iconProps }: AppIconProps & { as: AppIcon }) {
  return <Icon {...iconProps} className={mergeClasses("text-typography-50", className)} />;
}
