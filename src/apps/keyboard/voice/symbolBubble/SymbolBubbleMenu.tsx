import { StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { createBubblePath } from "../../shell/createBubblePath";
import { getKeyLabel } from "../../shell/getKeyLabel";
import type { KeyLayout } from "../../shell/KeyLayout";
import { CELL_SIZE, getRowLayout, ROW_HEIGHT, ROW_PADDING } from "./bubbleRow";

interface Props {
  items: KeyDefinition[];
  /** Index of the symbol under the finger. */
  selectedIndex: number;
  keyLayout: KeyLayout;
}

const STROKE_WIDTH = 0.75;
/** Radius of the concave corner between the row of symbols and the key. */
const FILLET_RADIUS = 24;

/** Row of symbols above the pressed key. Its outline also encloses the key. */
export function SymbolBubbleMenu({ items, selectedIndex, keyLayout }: Props) {
  const colors = useKeyboardColors();
  const { left, top, width } = getRowLayout(keyLayout, items.length);
  const height = ROW_HEIGHT + keyLayout.height;
  // Leave space for the outline's stroke inside the view. Otherwise, the stroke would be cut off if
  // the key is at the edge of the page.
  const key = {
    x: keyLayout.x - left,
    y: ROW_HEIGHT,
    width: keyLayout.width - STROKE_WIDTH,
    height: keyLayout.height - STROKE_WIDTH,
  };
  const outline = createBubblePath({
    body: { x: 0, y: 0, width: width - STROKE_WIDTH, height: ROW_HEIGHT },
    key,
    cornerRadius: ROW_HEIGHT / 2,
    keyCornerRadius: Math.min(key.width, key.height) / 2,
    filletRadius: FILLET_RADIUS,
  });
  const filter = `drop-shadow(0px 4px 6px ${colors.bubbleShadow})`;
  return (
    <View style={[styles.bubble, { left, top, width, height, filter }]}>
      <Svg
        viewBox={`${-STROKE_WIDTH / 2} ${-STROKE_WIDTH / 2} ${width} ${height}`}
        style={StyleSheet.absoluteFill}
      >
        <Path
          d={outline}
          fill={colors.bubble}
          stroke={colors.bubbleBorder}
          strokeWidth={STROKE_WIDTH}
        />
      </Svg>
      <View
        style={[
          styles.selection,
          {
            left: ROW_PADDING + CELL_SIZE * selectedIndex,
            backgroundColor: colors.selectedBubbleItem,
          },
        ]}
      />
      {items.map((item) => (
        <Text key={getKeyLabel(item)} style={[styles.label, { color: colors.text }]}>
          {getKeyLabel(item)}
        </Text>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  bubble: {
    position: "absolute",
    flexDirection: "row",
    paddingHorizontal: ROW_PADDING,
  },
  selection: {
    position: "absolute",
    top: ROW_PADDING,
    width: CELL_SIZE,
    height: CELL_SIZE,
    borderRadius: CELL_SIZE / 2,
  },
  label: { width: CELL_SIZE, lineHeight: ROW_HEIGHT, fontSize: 21, textAlign: "center" },
});
