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
  /** How much of it shows while a finger is on it. */
  activeOpacity?: number;
  /** Shows the finger otherwise; then nothing fades. */
  pressedClassName?: string;
  style?: StyleProp<ViewStyle>;
}

/** Whatever can be pressed in the main app. */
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
