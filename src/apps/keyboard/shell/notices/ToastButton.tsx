import { type StyleProp, StyleSheet, type ViewStyle } from "react-native";
import { AutoShrinkText } from "../../../../ui/controls/AutoShrinkText";
import { useKeyboardColors } from "../../keyboardColors";
import { KeyboardPressable } from "../KeyboardPressable";
import { getButtonProps } from "./noticeAppearance";

/**
 * Matches the space next to a long word, which is replaced by a line break. React Native shrinks a
 * text only if it has too many lines. Without the line break, it could instead split the long word,
 * and put the rest next to the other word.
 */
const SPACE_NEXT_TO_LONG_WORD = / (?=\S{9})|(?<=\S{9}) /;

interface Props {
  text: string;
  type?: string;
  /** Icon of the notification. It determines the button's style if `type` is missing. */
  icon?: string;
  style?: StyleProp<ViewStyle>;
  onPress(): void;
}

export function ToastButton({ text, type, icon, style, onPress }: Props) {
  const { buttonProps, textProps } = getButtonProps(useKeyboardColors(), type, icon);
  return (
    <KeyboardPressable
      role="button"
      hitSlop={{ top: 8, bottom: 8 }}
      onPress={onPress}
      style={({ pressed }) => [styles.button, buttonProps, style, pressed && styles.pressed]}
    >
      <AutoShrinkText style={[styles.text, textProps]}>
        {text.replace(SPACE_NEXT_TO_LONG_WORD, "\n")}
      </AutoShrinkText>
    </KeyboardPressable>
  );
}

const styles = StyleSheet.create({
  button: {
    maxWidth: "42%",
    minHeight: 32,
    justifyContent: "center",
    paddingHorizontal: 8,
    borderRadius: 6,
  },
  text: { fontSize: 14, lineHeight: 16, textAlign: "center" },
  pressed: { opacity: 0.85 },
});
