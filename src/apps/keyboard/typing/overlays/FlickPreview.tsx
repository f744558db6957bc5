import { StyleSheet, View } from "react-native";
import type { FlickSet } from "../../../../input-methods/InputMethod";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { getKeyLabel } from "../../shell/getKeyLabel";
import type { InputKeyCell } from "../keys/buildKeyCells";
import { getLabelFontSize } from "../keys/getLabelFontSize";
import { FLICK_SHADOW } from "./bubbleShadow";
import { getFlickArmSize } from "./flickDirections";
import type { FlickDirection } from "./KeyOverlay";

interface Props {
  cell: InputKeyCell;
  flicks: FlickSet;
  choice: FlickDirection;
}

const FONT_SIZE = 22;
const CORNER_RADIUS = 6;
const DIRECTIONS: FlickDirection[] = ["center", "left", "top", "right", "bottom"];

/**
 * Cross-shaped popup over a long-pressed key. To select a character, the user slides to one of the
 * arms or stays in the centre.
 */
export function FlickPreview({ cell, flicks, choice }: Props) {
  const { text: color, bubble, selectedBubbleItem, flickCenterBorder } = useKeyboardColors();
  const { x, y, width, height } = cell.layout;
  const armSize = getFlickArmSize(cell);
  // Android clips everything outside the view's bounds, because the view has a `filter`. It must
  // therefore be as large as the whole cross.
  const crossLayout = {
    left: x - armSize.x,
    top: y - armSize.y,
    width: width + 2 * armSize.x,
    height: height + 2 * armSize.y,
  };
  const [left, top] = [armSize.x, armSize.y];
  const armLayouts = {
    center: { left, top, width, height, borderWidth: 1, borderColor: flickCenterBorder },
    left: { left: 0, top, width: armSize.x, height, ...LEFT_CORNERS },
    top: { left, top: 0, width, height: armSize.y, ...TOP_CORNERS },
    right: { left: left + width, top, width: armSize.x, height, ...RIGHT_CORNERS },
    bottom: { left, top: top + height, width, height: armSize.y, ...BOTTOM_CORNERS },
  };
  const chosenDirection = flicks[choice] ? choice : "center";
  return (
    <View style={[styles.cross, crossLayout]}>
      {DIRECTIONS.map((direction) => {
        const variant = flicks[direction];
        if (!variant) return null;
        const label = getKeyLabel(variant);
        return (
          <View
            key={direction}
            style={[styles.arm, { backgroundColor: bubble }, armLayouts[direction]]}
          >
            {direction === chosenDirection && (
              <View style={[StyleSheet.absoluteFill, { backgroundColor: selectedBubbleItem }]} />
            )}
            <Text
              style={{
                color,
                fontSize: getLabelFontSize(label, FONT_SIZE, armLayouts[direction].width),
              }}
            >
              {label}
            </Text>
          </View>
        );
      })}
    </View>
  );
}

const TOP_CORNERS = { borderTopLeftRadius: CORNER_RADIUS, borderTopRightRadius: CORNER_RADIUS };
const BOTTOM_CORNERS = {
  borderBottomLeftRadius: CORNER_RADIUS,
  borderBottomRightRadius: CORNER_RADIUS,
};
const LEFT_CORNERS = { borderTopLeftRadius: CORNER_RADIUS, borderBottomLeftRadius: CORNER_RADIUS };
const RIGHT_CORNERS = {
  borderTopRightRadius: CORNER_RADIUS,
  borderBottomRightRadius: CORNER_RADIUS,
};

const styles = StyleSheet.create({
  cross: { position: "absolute", filter: FLICK_SHADOW },
  arm: { position: "absolute", alignItems: "center", justifyContent: "center", overflow: "hidden" },
});
