import { type StyleProp, StyleSheet, type TextStyle, View } from "react-native";
import { Text } from "../../../../ui/controls/Text";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";

interface Props {
  /** The words around the picture. */
  before: string;
  after: string;
  imageSize: number;
  style?: StyleProp<TextStyle>;
}

/** A sentence on dark ground with a picture of the rewrite button in it. */
export function RewriteSentence({ before, after, imageSize, style }: Props) {
  // On the middle of the letters: a picture in a text stands on their line.
  const box = { width: imageSize, height: imageSize, transform: [{ translateY: imageSize / 4 }] };
  const inset = Math.round(imageSize * 0.15);
  const icon = imageSize - 2 * inset;
  return (
    <Text style={style}>
      {before}
      <View style={[styles.button, box]}>
        <KeyboardIcon
          name="rewrite"
          width={icon}
          height={icon}
          color="rgba(17, 17, 17, 1)"
          style={[styles.icon, { top: inset, left: inset }]}
        />
      </View>
      {after}
    </Text>
  );
}

const styles = StyleSheet.create({
  button: {
    marginHorizontal: 4,
    borderRadius: 20,
    backgroundColor: "rgba(242, 241, 240, 1)",
  },
  // In the flow it would give the button another line to stand on.
  icon: { position: "absolute" },
});
