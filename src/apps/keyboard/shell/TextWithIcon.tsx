import { type StyleProp, StyleSheet, type TextStyle, View } from "react-native";
import { KeyboardIcon } from "../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../keyboardColors";
import { TextOnDark } from "./TextOnDark";

interface Props {
  /** With "{{ICON}}" where the language wants the picture. */
  text: string;
  /** The rewrite button is drawn whole. */
  iconName: "microphone" | "wave" | "rewrite";
  iconSize?: number;
  style?: StyleProp<TextStyle>;
}

const ICON_GAP = 4;
/** A comma stands close to what it follows. */
const LEADING_PUNCTUATION = /^[,.՝]/;

/** A sentence on dark ground with a picture of a button in it. */
export function TextWithIcon({ text, iconName, iconSize = 20, style }: Props) {
  const { textOnDark, textOnLight } = useKeyboardColors();
  const [textBefore = "", textAfter = ""] = text.split("{{ICON}}");
  // Of a capital letter: a picture in a text stands on the line as letters do.
  const capHeight = 0.7 * (StyleSheet.flatten(style)?.fontSize ?? 14);
  const hasButtonBackground = iconName === "rewrite";
  const iconPadding = hasButtonBackground ? Math.round(iconSize * 0.15) : 0;
  const innerIconSize = iconSize - 2 * iconPadding;
  return (
    <TextOnDark style={style}>
      {textBefore.trimEnd()}
      {/* As wide as the picture and its gaps: a phone gives a view within a text no margin. */}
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
  // Higher than the letters, it would push its line down.
  icon: {
    position: "absolute",
    left: ICON_GAP,
    borderRadius: 20,
  },
});
