import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from "react-native";
import { NarrowText } from "../../../../ui/controls/NarrowText";
import { useKeyboardColors } from "../../keyboardColors";
import { getButtonProps } from "./noticeLook";

interface Props {
  text: string;
  type?: string;
  /** The icon beside it may decide its look. */
  icon?: string;
  style?: StyleProp<ViewStyle>;
  onPress(): void;
}

export function ToastButton({ text, type, icon, style, onPress }: Props) {
  const { buttonProps, textProps } = getButtonProps(useKeyboardColors(), type, icon);
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.button, buttonProps, style, pressed && styles.pressed]}
    >
      <NarrowText style={[styles.text, textProps]}>{text}</NarrowText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: {
    maxWidth: "45%",
    minHeight: 32,
    justifyContent: "center",
    paddingHorizontal: 12,
    borderRadius: 6,
  },
  text: { fontSize: 14, lineHeight: 16, textAlign: "center" },
  pressed: { opacity: 0.85 },
});
