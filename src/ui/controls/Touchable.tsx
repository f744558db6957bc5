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
  const { activeOpacity = 0.8, pressedClassName, className, style, ...pressable } = props;
  const { onPressIn, onPressOut, onPress } = pressable;
  const press = useDoubleTapGuard(onPress);
  const [isPressed, setPressed] = useState(false);
  const fade = isPressed && !pressedClassName && { opacity: activeOpacity };
  return (
    <Pressable
      role="button"
      {...pressable}
      className={mergeClasses(className, isPressed && pressedClassName)}
      style={[style, fade]}
      onPress={onPress && press}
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
