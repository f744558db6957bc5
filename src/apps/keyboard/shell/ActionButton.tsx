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
  /** The fill while the button is pressed, in place of the theme's. */
  underlayColor?: string;
  style?: StyleProp<ViewStyle>;
}

/** The keyboard's round button. Haptics and page locks are the caller's. */
export function ActionButton(props: Props) {
  const { viewRef, highlight, disabled, style, onPress, onLongPress, ...otherProps } = props;
  const colors = useActionButtonColors({ highlight, disabled });
  const { underlayColor = colors.underlayColor, ...touchableProps } = otherProps;
  return (
    <KeyboardPressable
      ref={viewRef}
      role="button"
      // What is drawn in it may change under the finger, and would take the end of the touch along.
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
