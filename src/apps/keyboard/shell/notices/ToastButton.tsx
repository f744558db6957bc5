import { type StyleProp, StyleSheet, type ViewStyle } from "react-native";
import { AutoShrinkText } from "../../../../ui/controls/AutoShrinkText";
import { useKeyboardColors } from "../../keyboardColors";
import { KeyboardPressable } from "../KeyboardPressable";
import { getButtonProps } from "./noticeAppearance";

/**
 * Matches the space before or after a long word. It is replaced by a line break, so that the long
 * word gets its own line. Otherwise, React Native might split the word instead of shrinking the
 * text.
 */
const SPACE_NEXT_TO_LONG_WORD = / (?=\S{9})|(?<=\S{9}) /;

interface Props {
  text: string;
  type?: string;
  /** Icon of the notification. It determines the button's style if `type` is undefined. */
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
