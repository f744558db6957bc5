import type { AppIcon, AppIconProps } from "../../icons/AppIconSet";
import { mergeClasses } from "../../theme/mergeClasses";
import { BUTTON_ICON_COLORS, BUTTON_SIZES, useButtonAppearance } from "./buttonAppearance";

interface Props extends AppIconProps {
  as: AppIcon;
}

/** An icon with a size of its own has a colour of its own too. */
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
