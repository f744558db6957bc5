import type { ReactNode } from "react";
import { ScrollView, type StyleProp, type TextStyle, View, type ViewStyle } from "react-native";
import { TextOrView } from "../../controls/TextOrView";
import { mergeClasses } from "../../theme/mergeClasses";

export interface ActionSheetTitleProps {
  /** A string is displayed as text. An element is rendered unchanged. */
  title?: ReactNode;
  titleClassName?: string;
  titleStyle?: StyleProp<TextStyle>;
  description?: ReactNode;
  descriptionClassName?: string;
  descriptionStyle?: StyleProp<TextStyle>;
  footer?: ReactNode;
  className?: string;
  style?: StyleProp<ViewStyle>;
}

export function ActionSheetTitleGroup(props: ActionSheetTitleProps) {
  const { title, description, footer, className, style } = props;
  return (
    <View className={mergeClasses("w-full shrink gap-2.5 p-2", className)} style={style}>
      <TextOrView
        role="heading"
        className={mergeClasses(
          "font-semibold text-md text-typography-primary leading-md",
          props.titleClassName,
        )}
        style={props.titleStyle}
      >
        {title}
      </TextOrView>
      {description && (
        // Make only the description scrollable, so that the footer is always visible.
        <ScrollView className="shrink grow-0" bounces={false}>
          <TextOrView
            className={mergeClasses(
              "text-md text-typography-secondary leading-[26px]",
              props.descriptionClassName,
            )}
            style={props.descriptionStyle}
          >
            {description}
          </TextOrView>
        </ScrollView>
      )}
      {footer}
    </View>
  );
}
