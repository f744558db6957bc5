import type { Ref } from "react";
import {
  type PressableProps,
  type StyleProp,
  StyleSheet,
  type View,
  type ViewStyle,
} from "react-native";
import { KeyboardPressable } from "./KeyboardPressable";
import { withButtonPressEvent } from "./keyboardTouchEvent";
import { useActionButtonColors } from "./useActionButtonColors";
import { useBoxOnlyPointerEvents } from "./useBoxOnlyPointerEvents";

interface Props extends Omit<PressableProps, "style" | "disabled"> {
  viewRef?: Ref<View>;
  highlight?: boolean;
  disabled?: boolean;
  /**
   * Background colour while the button is pressed. Defaults to the colour from
   * `useActionButtonColors`.
   */
  underlayColor?: string;
  style?: StyleProp<ViewStyle>;
}

/**
 * Round button of the keyboard. Callers must add haptic feedback and block page swipes themselves.
 */
export function ActionButton(props: Props) {
  const { viewRef, highlight, disabled, style, onPress, onLongPress, ...otherProps } = props;
  const colors = useActionButtonColors({ highlight, disabled });
  const { underlayColor = colors.underlayColor, ...touchableProps } = otherProps;
  return (
    <KeyboardPressable
      ref={viewRef}
      role="button"
      // Let the button itself receive all touches. If a child received a touch and then unmounted,
      // the touch-up event would be lost.
      pointerEvents={useBoxOnlyPointerEvents()}
      disabled={disabled}
      onPress={onPress && withButtonPressEvent(onPress)}
      onLongPress={onLongPress && withButtonPressEvent(onLongPress)}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: colors.backgroundColor },
        style,
        pressed && { backgroundColor: underlayColor },
      ]}
      {...touchableProps}
    />
  );
}

const styles = StyleSheet.create({
  button: {
    width: 48,
    height: 48,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 24,
  },
});
