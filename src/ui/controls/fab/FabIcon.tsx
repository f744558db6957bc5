import type { AppIcon, AppIconProps } from "../../icons/AppIconSet";
import { mergeClasses } from "../../theme/mergeClasses";

export function FabIcon({ as: Icon, className, ...icon }: AppIconProps & { as: AppIcon }) {
  return <Icon {...icon} className={mergeClasses("text-typography-50", className)} />;
}
