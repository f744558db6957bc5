import { type StyleProp, StyleSheet, type TextStyle, View } from "react-native";
import { Text } from "../../../ui/controls/Text";
import { KeyboardIcon } from "../../../ui/icons/KeyboardIcon";

interface Props {
  /** The words around the picture. */
  before: string;
  after: string;
  imageSize: number;
  style?: StyleProp<TextStyle>;
}

/** A sentence on dark ground with a picture of the rewrite button in it. */
export function RewriteSentence({ before, after, imageSize, style }: Props) {
  // Of a capital letter: a picture in a text stands on the line as letters do.
  const letterHeight = 0.7 * (StyleSheet.flatten(style)?.fontSize ?? 14);
  const inset = Math.round(imageSize * 0.15);
  const icon = imageSize - 2 * inset;
  return (
    <Text style={style}>
      {before}
      <View style={[styles.place, { width: imageSize, height: letterHeight }]}>
        <View style={[styles.button, { padding: inset, top: (letterHeight - imageSize) / 2 }]}>
          <KeyboardIcon name="rewrite" width={icon} height={icon} color="rgba(17, 17, 17, 1)" />
        </View>
      </View>
      {after}
    </Text>
  );
}

const styles = StyleSheet.create({
  place: { marginHorizontal: 4 },
  // Higher than the letters, it would push its line down.
  button: {
    position: "absolute",
    borderRadius: 20,
    backgroundColor: "rgba(242, 241, 240, 1)",
  },
});
