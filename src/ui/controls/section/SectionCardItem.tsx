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
  /** Text at the end of the row, or a control that works independently of the row. */
  extra?: ReactNode;
  /** Class names for the text in `extra`, or for the container of the control. */
  extraClassName?: string;
  /** Icon before the text in `extra`. */
  extraIcon?: ReactNode;
  chevron?: AppIcon;
  /** Opacity of the pressed row. If set, it replaces the grey background. */
  activeOpacity?: number;
  className?: string;
  style?: StyleProp<ViewStyle>;
  /** Makes the row a radio button and sets whether it is selected. */
  isChosen?: boolean;
  /** Makes the row a switch and sets whether it is on. */
  isOn?: boolean;
  onPress?(): void;
}

/** Row of a `SectionCard`. Without `onPress`, only a control inside the row can be pressed. */
export function SectionCardItem(props: SectionCardItemProps) {
  const { icon: Icon, chevron: Chevron, extra, isChosen, isOn, activeOpacity, onPress } = props;
  const { className, style } = props;
  const rowClassName = mergeClasses("flex-row items-center gap-4 p-4", className);
  const content = (
    <>
      {Icon && <Icon size={20} className="text-typography-secondary" />}
      {typeof extra === "string" ? (
        // If the text doesn't fit next to the title, it moves to the next line. Both must be able
        // to shrink: if only one could, Android would make it narrower instead of using a second
        // line.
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
