import { type StyleProp, StyleSheet, type TextStyle, View } from "react-native";
import { KeyboardIcon } from "../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../keyboardColors";
import { TextOnDark } from "./TextOnDark";

interface Props {
  /** Translated text that contains "{{ICON}}" where the icon belongs. */
  text: string;
  /** "rewrite" is displayed as the complete button, with its round background. */
  iconName: "microphone" | "wave" | "rewrite";
  iconSize?: number;
  style?: StyleProp<TextStyle>;
}

const ICON_GAP = 4;
/** Matches a text that begins with a comma or a full stop, which needs no gap after the icon. */
const LEADING_PUNCTUATION = /^[,.՝]/;

/** Sentence on a dark background that contains the icon of a button. */
export function TextWithIcon({ text, iconName, iconSize = 20, style }: Props) {
  const { textOnDark, textOnLight } = useKeyboardColors();
  const [textBefore = "", textAfter = ""] = text.split("{{ICON}}");
  // Height of a capital letter, on which the icon is centred. Like a letter, a view within a text
  // is placed on the baseline.
  const capHeight = 0.7 * (StyleSheet.flatten(style)?.fontSize ?? 14);
  const hasButtonBackground = iconName === "rewrite";
  const iconPadding = hasButtonBackground ? Math.round(iconSize * 0.15) : 0;
  const innerIconSize = iconSize - 2 * iconPadding;
  return (
    <TextOnDark style={style}>
      {textBefore.trimEnd()}
      {/* Includes the gaps on both sides of the icon, because native platforms ignore the margins
          of a view within a text. */}
      <View
        style={{
          width: iconSize + (LEADING_PUNCTUATION.test(textAfter) ? 1 : 2) * ICON_GAP,
          height: capHeight,
        }}
      >
        <View
          style={[
            styles.icon,
            { padding: iconPadding, top: (capHeight - iconSize) / 2 },
            hasButtonBackground && { backgroundColor: textOnDark },
          ]}
        >
          <KeyboardIcon
            name={iconName}
            width={innerIconSize}
            height={innerIconSize}
            color={hasButtonBackground ? textOnLight : textOnDark}
          />
        </View>
      </View>
      {textAfter.trimStart()}
    </TextOnDark>
  );
}

const styles = StyleSheet.create({
  // Positioned absolutely, because an icon that is taller than the letters would shift its line
  // down.
  icon: {
    position: "absolute",
    left: ICON_GAP,
    borderRadius: 20,
  },
});
