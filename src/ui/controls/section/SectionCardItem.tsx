import type { ComponentProps, ReactNode } from "react";
import { type StyleProp, type TextStyle, View, type ViewStyle } from "react-native";
import type { AppIcon } from "../../icons/AppIconSet";
import { mergeClasses } from "../../theme/mergeClasses";
import { Text } from "../Text";
import { Touchable } from "../Touchable";

type TextProps = Omit<ComponentProps<typeof Text>, "children">;

export interface SectionCardItemProps {
  icon?: AppIcon;
  title: ReactNode;
  titleClassName?: string;
  titleStyle?: StyleProp<TextStyle>;
  titleProps?: TextProps;
  /** Smaller text below the title. */
  description?: ReactNode;
  descriptionClassName?: string;
  descriptionStyle?: StyleProp<TextStyle>;
  descriptionProps?: TextProps;
  contentClassName?: string;
  /**
   * Text or control at the end of the row. The user can press the control independently of the row.
   */
  extra?: ReactNode;
  /** Class names for the text in `extra`, or for the container of the control. */
  extraClassName?: string;
  /** Icon before the text in `extra`. */
  extraIcon?: ReactNode;
  chevron?: AppIcon;
  /** Opacity of the row while it is pressed. If set, the row doesn't turn grey. */
  activeOpacity?: number;
  className?: string;
  style?: StyleProp<ViewStyle>;
  /** Whether the row is selected. If defined, the row is a radio button. */
  isChosen?: boolean;
  /** Whether the row is switched on. If defined, the row is a switch. */
  isOn?: boolean;
  onPress?(): void;
}

/**
 * Row of a `SectionCard`. Without `onPress`, the row can't be pressed, but a control inside it can.
 */
export function SectionCardItem(props: SectionCardItemProps) {
  const { icon: Icon, chevron: Chevron, extra, isChosen, isOn, activeOpacity, onPress } = props;
  const { className, style } = props;
  const rowClassName = mergeClasses("flex-row items-center gap-4 p-4", className);
  const content = (
    <>
      {Icon && <Icon size={20} className="text-typography-secondary" />}
      {typeof extra === "string" ? (
        // Let `extra` wrap to a second line if it doesn't fit next to the title. Both elements must
        // be shrinkable. If only one were, Android would shrink it instead of wrapping.
        <View className="min-w-0 shrink grow flex-row flex-wrap items-center gap-x-4">
          <TitleAndDescription {...props} />
          {extra !== "" && (
            <View className="max-w-full shrink flex-row items-center gap-1">
              {props.extraIcon}
              <Text
                numberOfLines={3}
                className={mergeClasses(
                  "shrink text-md text-typography-tertiary",
                  props.extraClassName,
                )}
              >
                {extra}
              </Text>
            </View>
          )}
        </View>
      ) : (
        <>
          <TitleAndDescription {...props} />
          {extra && (
            <View className={mergeClasses("min-w-10 items-end", props.extraClassName)}>
              {extra}
            </View>
          )}
        </>
      )}
      {Chevron && <Chevron size={18} className="text-typography-secondary" />}
    </>
  );
  if (!onPress) {
    return (
      <View className={rowClassName} style={style}>
        {content}
      </View>
    );
  }
  return (
    <Touchable
      className={rowClassName}
      style={style}
      role={isOn !== undefined ? "switch" : isChosen !== undefined ? "radio" : "button"}
      aria-checked={isOn ?? isChosen}
      activeOpacity={activeOpacity}
      pressedClassName={activeOpacity === undefined ? "bg-outline-main" : undefined}
      onPress={onPress}
    >
      {content}
    </Touchable>
  );
}

function TitleAndDescription(props: SectionCardItemProps) {
  const { title, titleClassName, titleStyle, titleProps } = props;
  const { description, descriptionClassName, descriptionStyle, descriptionProps } = props;
  return (
    <View className={mergeClasses("min-w-0 shrink grow", props.contentClassName)}>
      <Text
        numberOfLines={2}
        className={mergeClasses("text-md text-typography-primary leading-[26px]", titleClassName)}
        style={titleStyle}
        {...titleProps}
      >
        {title}
      </Text>
      {description && (
        <Text
          className={mergeClasses(
            "text-sm text-typography-tertiary leading-md",
            descriptionClassName,
          )}
          style={descriptionStyle}
          {...descriptionProps}
        >
          {description}
        </Text>
      )}
    </View>
  );
}
