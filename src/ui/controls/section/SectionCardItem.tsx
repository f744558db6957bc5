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
  /** A smaller line under the title. */
  description?: ReactNode;
  descriptionClassName?: string;
  descriptionStyle?: StyleProp<TextStyle>;
  descriptionProps?: TextProps;
  contentClassName?: string;
  /** At the row's end: words, or a control that works without the row. */
  extra?: ReactNode;
  /** For the words, or for the column that a control stands in. */
  extraClassName?: string;
  /** Before the words at the row's end. */
  extraIcon?: ReactNode;
  chevron?: AppIcon;
  /** The row fades that far under a finger, in place of the grey ground. */
  activeOpacity?: number;
  className?: string;
  style?: StyleProp<ViewStyle>;
  /** For one of several among which to choose. */
  isChosen?: boolean;
  /** For a setting that a press turns on and off. */
  isOn?: boolean;
  onPress?(): void;
}

/** One row of a `SectionCard`. Without `onPress` only what stands in it can be pressed. */
export function SectionCardItem(props: SectionCardItemProps) {
  const { icon: Icon, chevron: Chevron, extra, isChosen, isOn, activeOpacity, onPress } = props;
  const { className, style } = props;
  const rowClassName = mergeClasses("flex-row items-center gap-4 p-4", className);
  const content = (
    <>
      {Icon && <Icon size={20} className="text-typography-secondary" />}
      {typeof extra === "string" ? (
        // Words that have no room beside the title go below it. Both can shrink: where only one
        // can, a phone makes it as narrow as need be first.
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
