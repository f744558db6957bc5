import type { AppIcon, AppIconProps } from "../../icons/AppIconSet";
import { mergeClasses } from "../../theme/mergeClasses";
import { BUTTON_ICON_COLORS, BUTTON_SIZES, useButtonAppearance } from "./buttonAppearance";

interface Props extends AppIconProps {
  as: AppIcon;
}

/**
 * Icon inside a `Button`. Inherits the size and colour of the button, unless the caller sets a size
 * in points.
 */
export function ButtonIcon({ as: Icon, className, ...iconProps }: Props) {
  const { variant, action, size } = useButtonAppearance();
  const hasCustomSize =
    typeof iconProps.size === "number" ||
    (iconProps.size === undefined &&
      (iconProps.width !== undefined || iconProps.height !== undefined));
  if (hasCustomSize) return <Icon {...iconProps} className={className} />;
  return (
    <Icon
      size={BUTTON_SIZES[size].icon}
      {...iconProps}
      className={mergeClasses(BUTTON_ICON_COLORS[action][variant], className)}
    />
  );
}
