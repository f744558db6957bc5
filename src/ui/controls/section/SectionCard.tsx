import { Fragment, isValidElement, type ReactElement } from "react";
import { type StyleProp, View, type ViewStyle } from "react-native";
import type { AppIcon, AppIconProps } from "../../icons/AppIconSet";
import { mergeClasses } from "../../theme/mergeClasses";
import { TEXT_SIZES, type TextSize } from "../../theme/textSizes";
import { Text } from "../Text";
import { SectionCardItem, type SectionCardItemProps } from "./SectionCardItem";

interface Props {
  /** Icon in the heading above the card. The heading is displayed only if `title` is set, too. */
  icon?: AppIcon | ReactElement;
  iconStyle?: AppIconProps["style"];
  title?: string;
  titleClassName?: string;
  titleSize?: TextSize;
  items: SectionCardItemProps[];
  className?: string;
  style?: StyleProp<ViewStyle>;
}

/** Rounded card with a list of related rows. */
export function SectionCard(props: Props) {
  const { icon, iconStyle, title, titleClassName, titleSize = "sm", items } = props;
  return (
    <View className={mergeClasses("gap-3", props.className)} style={props.style}>
      {icon && title && (
        <View className="h-6 flex-row items-center gap-2">
          <HeaderIcon icon={icon} style={iconStyle} />
          <Text
            role="heading"
            numberOfLines={1}
            className={mergeClasses(
              "shrink text-typography-tertiary",
              TEXT_SIZES[titleSize],
              titleClassName,
            )}
          >
            {title}
          </Text>
        </View>
      )}
      <View className="overflow-hidden rounded-2xl border border-outline-secondary">
        {items.map((item, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the rows have no IDs.
          <Fragment key={index}>
            {index > 0 && <View className="h-px bg-outline-secondary" />}
            <SectionCardItem {...item} />
          </Fragment>
        ))}
      </View>
    </View>
  );
}

function HeaderIcon({
  icon,
  style,
}: { icon: AppIcon | ReactElement } & Pick<AppIconProps, "style">) {
  if (isValidElement(icon)) return icon;
  const Icon = icon as AppIcon;
  return <Icon className="text-typography-tertiary" style={[{ width: 16, height: 16 }, style]} />;
}
