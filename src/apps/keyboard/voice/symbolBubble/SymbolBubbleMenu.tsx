import { StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import { Text } from "../../../../ui/controls/Text";
import { useTheme } from "../../../../ui/theme/useTheme";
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

const COLORS = {
  dark: {
    fill: "#3D3D3F",
    line: "rgba(242, 241, 240, 0.26)",
    label: "rgba(242, 241, 240, 1)",
    choice: "rgba(39, 37, 37, 1)",
  },
  light: {
    fill: "#FFFFFF",
    line: "rgba(17, 17, 17, 0.26)",
    label: "rgba(17, 17, 17, 1)",
    choice: "rgba(119, 119, 119, 0.15)",
  },
};

/** A row of symbols that grows out of its key. */
export function SymbolBubbleMenu({ items, choice, keyLayout }: Props) {
  const colors = COLORS[useTheme().colorScheme];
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
  return (
    <View style={[styles.bubble, { left, top, width, height }]}>
      <Svg viewBox={`${-LINE / 2} ${-LINE / 2} ${width} ${height}`} style={StyleSheet.absoluteFill}>
        <Path d={outline} fill={colors.fill} stroke={colors.line} strokeWidth={LINE} />
      </Svg>
      <View
        style={[styles.choice, { left: INSET + CELL * choice, backgroundColor: colors.choice }]}
      />
      {items.map((item) => (
        <Text key={labelOf(item)} style={[styles.label, { color: colors.label }]}>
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
    filter: "drop-shadow(0px 4px 6px rgba(17, 17, 17, 0.03))",
  },
  choice: { position: "absolute", top: INSET, width: CELL, height: CELL, borderRadius: CELL / 2 },
  label: { width: CELL, lineHeight: ROW_HEIGHT, fontSize: 21, textAlign: "center" },
});
