import { type StyleProp, StyleSheet, type TextStyle, View } from "react-native";
import { KeyboardIcon } from "../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../keyboardColors";
import { TextOnDark } from "./TextOnDark";

interface Props {
  /** The words around the picture. */
  before: string;
  after: string;
  imageSize: number;
  style?: StyleProp<TextStyle>;
}

/** A sentence on dark ground with a picture of the rewrite button in it. */
export function RewriteSentence({ before, after, imageSize, style }: Props) {
  const { textOnDark, textOnLight } = useKeyboardColors();
  // Of a capital letter: a picture in a text stands on the line as letters do.
  const letterHeight = 0.7 * (StyleSheet.flatten(style)?.fontSize ?? 14);
  const inset = Math.round(imageSize * 0.15);
  const icon = imageSize - 2 * inset;
  return (
    <TextOnDark style={style}>
      {before}
      <View style={[styles.place, { width: imageSize, height: letterHeight }]}>
        <View
          style={[
            styles.button,
            { backgroundColor: textOnDark, padding: inset, top: (letterHeight - imageSize) / 2 },
          ]}
        >
          <KeyboardIcon name="rewrite" width={icon} height={icon} color={textOnLight} />
        </View>
      </View>
      {after}
    </TextOnDark>
  );
}

const styles = StyleSheet.create({
  place: { marginHorizontal: 4 },
  // Higher than the letters, it would push its line down.
  button: {
    position: "absolute",
    borderRadius: 20,
  },
});
