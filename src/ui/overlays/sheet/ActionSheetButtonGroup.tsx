import { Fragment, type ReactNode } from "react";
import { ScrollView, type StyleProp, type TextStyle, View } from "react-native";
import { Text } from "../../controls/Text";
import { TextOrView } from "../../controls/TextOrView";
import { Touchable, type TouchableProps } from "../../controls/Touchable";
import { AppIconSet } from "../../icons/AppIconSet";
import { mergeClasses } from "../../theme/mergeClasses";
import type { ActionSheetTitleProps } from "./ActionSheetTitleGroup";

export interface ActionSheetOption extends Omit<TouchableProps, "id" | "onPress" | "children"> {
  /** React key of the option. The default is its index. */
  id?: string;
  icon?: ReactNode;
  text: string;
  checked?: boolean;
  textClassName?: string;
  textStyle?: StyleProp<TextStyle>;
  onPress?(): void;
}

interface Props extends Omit<ActionSheetTitleProps, "footer"> {
  options: ActionSheetOption[];
}

export function ActionSheetButtonGroup({ options, className, style, ...props }: Props) {
  const { title, description } = props;
  return (
    <View className={mergeClasses("w-full shrink", className)} style={style}>
      {(title || description) && (
        <View className="my-3 gap-4 px-2">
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
          <TextOrView
            className={mergeClasses(
              "text-left text-md text-typography-secondary leading-xl",
              props.descriptionClassName,
            )}
            style={props.descriptionStyle}
          >
            {description}
          </TextOrView>
        </View>
      )}
      <ScrollView className="shrink grow-0" bounces={false}>
        {options.map((option, index) => (
          <Fragment key={option.id ?? index}>
            {index > 0 && <View className="h-[0.5px] w-full bg-outline-main" />}
            <OptionButton {...option} />
          </Fragment>
        ))}
      </ScrollView>
    </View>
  );
}

function OptionButton(props: ActionSheetOption) {
  const { id, icon, text, checked, textClassName, textStyle, onPress, ...touchableProps } = props;
  return (
    <Touchable
      role={checked === undefined ? "button" : "radio"}
      aria-checked={checked}
      {...touchableProps}
      className={mergeClasses(
        "min-h-14 w-full flex-row items-center gap-3 rounded-lg px-2 py-3",
        touchableProps.className,
      )}
      pressedClassName="bg-soft"
      onPress={() => onPress?.()}
    >
      {icon}
      <Text
        numberOfLines={3}
        className={mergeClasses(
          "shrink grow text-md text-typography-primary leading-md",
          textClassName,
        )}
        style={textStyle}
      >
        {text}
      </Text>
      {checked && <AppIconSet.SelectedIcon size={24} className="text-typography-primary" />}
    </Touchable>
  );
}
