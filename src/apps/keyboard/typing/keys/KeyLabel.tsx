import { StyleSheet, type TextStyle, View } from "react-native";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { getLabelFontSize } from "./getLabelFontSize";

interface Props {
  text: string;
  maxFontSize: number;
  keyWidth: number;
  subtitle?: string;
  style?: TextStyle;
}

export function KeyLabel({ text, maxFontSize, keyWidth, subtitle, style }: Props) {
  const { text: color } = useKeyboardColors();
  const fontSize = getLabelFontSize(text, maxFontSize, keyWidth);
  const label = (
    <Text numberOfLines={1} style={[{ color, fontSize }, style]}>
      {text}
    </Text>
  );
  if (!subtitle) return label;
  return (
    <View style={styles.column}>
      {label}
      <Text numberOfLines={1} style={[styles.subtitle, { color }]}>
        {subtitle}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  column: { alignItems: "center" },
  subtitle: { fontSize: 12, lineHeight: 14 },
});
