import { type StyleProp, StyleSheet, type TextStyle, View } from "react-native";
import { KeyboardIcon } from "../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../keyboardColors";
import { TextOnDark } from "./TextOnDark";

interface Props {
  /** With "{{ICON}}" where the language wants the picture. */
  text: string;
  /** The rewrite button is drawn whole. */
  picture: "microphone" | "wave" | "rewrite";
  imageSize?: number;
  style?: StyleProp<TextStyle>;
}

const GAP = 4;
/** A comma stands close to what it follows. */
const MARK = /^[,.՝]/;

/** A sentence on dark ground with a picture of a button in it. */
export function PictureSentence({ text, picture, imageSize = 20, style }: Props) {
  const { textOnDark, textOnLight } = useKeyboardColors();
  const [before = "", after = ""] = text.split("{{ICON}}");
  // Of a capital letter: a picture in a text stands on the line as letters do.
  const letterHeight = 0.7 * (StyleSheet.flatten(style)?.fontSize ?? 14);
  const isButton = picture === "rewrite";
  const inset = isButton ? Math.round(imageSize * 0.15) : 0;
  const icon = imageSize - 2 * inset;
  return (
    <TextOnDark style={style}>
      {before.trimEnd()}
      {/* As wide as the picture and its gaps: a phone gives a view within a text no margin. */}
      <View style={{ width: imageSize + (MARK.test(after) ? 1 : 2) * GAP, height: letterHeight }}>
        <View
          style={[
            styles.picture,
            { padding: inset, top: (letterHeight - imageSize) / 2 },
            isButton && { backgroundColor: textOnDark },
          ]}
        >
          <KeyboardIcon
            name={picture}
            width={icon}
            height={icon}
            color={isButton ? textOnLight : textOnDark}
          />
        </View>
      </View>
      {after.trimStart()}
    </TextOnDark>
  );
}

const styles = StyleSheet.create({
  // Higher than the letters, it would push its line down.
  picture: {
    position: "absolute",
    left: GAP,
    borderRadius: 20,
  },
});
