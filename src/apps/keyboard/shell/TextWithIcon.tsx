import { type StyleProp, StyleSheet, type TextStyle, View } from "react-native";
import { KeyboardIcon } from "../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../keyboardColors";
import { TextOnDark } from "./TextOnDark";

interface Props {
  /** Translated text with the placeholder "{{ICON}}". */
  text: string;
  /** Icon to insert. "rewrite" renders the whole rewrite button, including its round background. */
  iconName: "microphone" | "wave" | "rewrite";
  iconSize?: number;
  style?: StyleProp<TextStyle>;
}

const ICON_GAP = 4;
/** Matches a comma or full stop directly after the icon. No gap is needed before it. */
const LEADING_PUNCTUATION = /^[,.՝]/;

/** Text for dark backgrounds with an inline button icon. */
export function TextWithIcon({ text, iconName, iconSize = 20, style }: Props) {
  const { textOnDark, textOnLight } = useKeyboardColors();
  const [textBefore = "", textAfter = ""] = text.split("{{ICON}}");
  // Estimated cap height. React Native aligns inline views with the baseline, so an icon that is
  // centred on a view of this height is also centred on the capital letters.
  const capHeight = 0.7 * (StyleSheet.flatten(style)?.fontSize ?? 14);
  const hasButtonBackground = iconName === "rewrite";
  const iconPadding = hasButtonBackground ? Math.round(iconSize * 0.15) : 0;
  const innerIconSize = iconSize - 2 * iconPadding;
  return (
    <TextOnDark style={style}>
      {textBefore.trimEnd()}
      {/* The width includes the gaps on both sides of the icon, because native platforms ignore the
          margins of a view within text. */}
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
  // Absolutely positioned, so that an icon that is taller than the text doesn't push the line down.
  icon: {
    position: "absolute",
    left: ICON_GAP,
    borderRadius: 20,
  },
});
