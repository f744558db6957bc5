import { StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { bubblePath } from "../../shell/bubblePath";
import type { KeyLayout } from "../../shell/KeyLayout";
import { labelOf } from "../../shell/labelOf";
import { CELL, INSET, layOutRow, ROW_HEIGHT } from "./bubbleRow";

interface Props {
  items: KeyDefinition[];
  /** The place of the symbol under the finger. */
  choice: number;
  keyLayout: KeyLayout;
}

const LINE = 0.75;
/** Where the row meets the key. */
const HOLLOW = 24;

/** A row of symbols that grows out of its key. */
export function SymbolBubbleMenu({ items, choice, keyLayout }: Props) {
  const colors = useKeyboardColors();
  const { left, top, width } = layOutRow(keyLayout, items.length);
  const height = ROW_HEIGHT + keyLayout.height;
  // Half a line inside the box: the key may lie at the very edge of what the page shows.
  const key = {
    x: keyLayout.x - left,
    y: ROW_HEIGHT,
    width: keyLayout.width - LINE,
    height: keyLayout.height - LINE,
  };
  const outline = bubblePath({
    body: { x: 0, y: 0, width: width - LINE, height: ROW_HEIGHT },
    key,
    corner: ROW_HEIGHT / 2,
    keyCorner: Math.min(key.width, key.height) / 2,
    hollow: HOLLOW,
  });
  const filter = `drop-shadow(0px 4px 6px ${colors.bubbleShadow})`;
  return (
    <View style={[styles.bubble, { left, top, width, height, filter }]}>
      <Svg viewBox={`${-LINE / 2} ${-LINE / 2} ${width} ${height}`} style={StyleSheet.absoluteFill}>
        <Path d={outline} fill={colors.bubble} stroke={colors.bubbleLine} strokeWidth={LINE} />
      </Svg>
      <View
        style={[
          styles.choice,
          { left: INSET + CELL * choice, backgroundColor: colors.bubbleChoice },
        ]}
      />
      {items.map((item) => (
        <Text key={labelOf(item)} style={[styles.label, { color: colors.text }]}>
          {labelOf(item)}
        </Text>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  bubble: {
    position: "absolute",
    flexDirection: "row",
    paddingHorizontal: INSET,
  },
  choice: { position: "absolute", top: INSET, width: CELL, height: CELL, borderRadius: CELL / 2 },
  label: { width: CELL, lineHeight: ROW_HEIGHT, fontSize: 21, textAlign: "center" },
});
