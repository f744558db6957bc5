import { StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import type { SymbolBubbleItem, SymbolBubblePayload } from "../../shell/symbolBubble";
import { CELL, INSET, layOutRow, ROW_HEIGHT } from "./bubbleRow";
import { buildSymbolBubblePath } from "./buildSymbolBubblePath";

interface Props {
  items: SymbolBubbleItem[];
  /** The place of the symbol under the finger. */
  choice: number;
  keyLayout: SymbolBubblePayload["keyLayout"];
}

const LINE = 0.75;

/** A row of symbols that grows out of its key. */
export function SymbolBubbleMenu({ items, choice, keyLayout }: Props) {
  const colors = useKeyboardColors();
  const { left, top, width } = layOutRow(keyLayout, items.length);
  const height = ROW_HEIGHT + keyLayout.height;
  // Half a line inside the box: the key may lie at the very edge of what the page shows.
  const outline = buildSymbolBubblePath({
    menuBodyX: 0,
    menuWidth: width - LINE,
    keyX: keyLayout.x - left,
    keyWidth: keyLayout.width - LINE,
    shellHeight: height - LINE,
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

const labelOf = (item: SymbolBubbleItem): string =>
  typeof item === "string" ? item : (item.label ?? item.value ?? item.type);

const styles = StyleSheet.create({
  bubble: {
    position: "absolute",
    flexDirection: "row",
    paddingHorizontal: INSET,
  },
  choice: { position: "absolute", top: INSET, width: CELL, height: CELL, borderRadius: CELL / 2 },
  label: { width: CELL, lineHeight: ROW_HEIGHT, fontSize: 21, textAlign: "center" },
});
