import type { AppIcon, AppIconProps } from "../../icons/AppIconSet";
import { mergeClasses } from "../../theme/mergeClasses";
import { BUTTON_ICON_COLORS, BUTTON_SIZES, useButtonLook } from "./buttonLook";

interface Props extends AppIconProps {
  as: AppIcon;
}

/** An icon with a size of its own has a colour of its own too. */
export function ButtonIcon({ as: Icon, className, ...icon }: Props) {
  const { variant, action, size } = useButtonLook();
  const hasOwnSize =
    typeof icon.size === "number" ||
    (icon.size === undefined && (icon.width !== undefined || icon.height !== undefined));
  if (hasOwnSize) return <Icon {...icon} className={className} />;
  return (
    <Icon
      size={BUTTON_SIZES[size].icon}
      {...icon}
      className={mergeClasses(BUTTON_ICON_COLORS[action][variant], className)}
    />
  );
}
