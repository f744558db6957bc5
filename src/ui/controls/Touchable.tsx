import { type Ref, useState } from "react";
import {
  Pressable,
  type PressableProps,
  type StyleProp,
  type View,
  type ViewStyle,
} from "react-native";
import { mergeClasses } from "../theme/mergeClasses";
import { useDoubleTapGuard } from "./useDoubleTapGuard";

export interface TouchableProps extends Omit<PressableProps, "style" | "disabled"> {
  ref?: Ref<View>;
  disabled?: boolean;
  /** Opacity while the element is pressed. */
  activeOpacity?: number;
  /** Class names for the pressed element. If set, its opacity doesn't change. */
  pressedClassName?: string;
  style?: StyleProp<ViewStyle>;
}

/** Pressable element of the main app. Ignores the second tap of a double tap. */
export function Touchable(props: TouchableProps) {
  const { activeOpacity = 0.8, pressedClassName, className, style, ...pressableProps } = props;
  const { onPressIn, onPressOut, onPress } = pressableProps;
  const handlePress = useDoubleTapGuard(onPress);
  const [isPressed, setPressed] = useState(false);
  const pressedStyle = isPressed && !pressedClassName && { opacity: activeOpacity };
  return (
    <Pressable
      role="button"
      {...pressableProps}
      className={mergeClasses(className, isPressed && pressedClassName)}
      style={[style, pressedStyle]}
      onPress={onPress && handlePress}
      onPressIn={(event) => {
        setPressed(true);
        onPressIn?.(event);
      }}
      onPressOut={(event) => {
        setPressed(false);
        onPressOut?.(event);
      }}
    />
  );
}
