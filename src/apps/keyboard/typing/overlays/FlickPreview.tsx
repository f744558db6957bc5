import { StyleSheet, View } from "react-native";
import type { FlickSet } from "../../../../input-methods/InputMethod";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { labelOf } from "../../shell/labelOf";
import type { InputKeyCell } from "../keys/buildCells";
import { fitLabel } from "../keys/fitLabel";
import { FLICK_SHADOW } from "./bubbleShadow";
import { getArmSpan } from "./flickDirections";
import type { FlickDirection } from "./KeyOverlay";

interface Props {
  cell: InputKeyCell;
  flicks: FlickSet;
  choice: FlickDirection;
}

const FONT_SIZE = 22;
const CORNER = 6;
const DIRECTIONS: FlickDirection[] = ["center", "left", "top", "right", "bottom"];

/** A cross over a held key: the finger chooses an arm, or stays in the middle. */
export function FlickPreview({ cell, flicks, choice }: Props) {
  const { text: color, bubble, bubbleChoice, flickCenterLine } = useKeyboardColors();
  const { x, y, width, height } = cell.layout;
  const arm = getArmSpan(cell);
  // As large as all of it: with a filter, a phone cuts off what lies outside.
  const cross = {
    left: x - arm.x,
    top: y - arm.y,
    width: width + 2 * arm.x,
    height: height + 2 * arm.y,
  };
  const [left, top] = [arm.x, arm.y];
  const places = {
    center: { left, top, width, height, borderWidth: 1, borderColor: flickCenterLine },
    left: { left: 0, top, width: arm.x, height, ...LEFT },
    top: { left, top: 0, width, height: arm.y, ...TOP },
    right: { left: left + width, top, width: arm.x, height, ...RIGHT },
    bottom: { left, top: top + height, width, height: arm.y, ...BOTTOM },
  };
  const chosen = flicks[choice] ? choice : "center";
  return (
    <View style={[styles.cross, cross]}>
      {DIRECTIONS.map((direction) => {
        const entry = flicks[direction];
        if (!entry) return null;
        const label = labelOf(entry);
        return (
          <View
            key={direction}
            style={[styles.arm, { backgroundColor: bubble }, places[direction]]}
          >
            {direction === chosen && (
              <View style={[StyleSheet.absoluteFill, { backgroundColor: bubbleChoice }]} />
            )}
            <Text style={{ color, fontSize: fitLabel(label, FONT_SIZE, places[direction].width) }}>
              {label}
            </Text>
          </View>
        );
      })}
    </View>
  );
}

const TOP = { borderTopLeftRadius: CORNER, borderTopRightRadius: CORNER };
const BOTTOM = { borderBottomLeftRadius: CORNER, borderBottomRightRadius: CORNER };
const LEFT = { borderTopLeftRadius: CORNER, borderBottomLeftRadius: CORNER };
const RIGHT = { borderTopRightRadius: CORNER, borderBottomRightRadius: CORNER };

const styles = StyleSheet.create({
  cross: { position: "absolute", filter: FLICK_SHADOW },
  arm: { position: "absolute", alignItems: "center", justifyContent: "center", overflow: "hidden" },
});
