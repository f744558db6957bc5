import { StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import type { FlickSet } from "../../../../input-methods/InputMethod";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { getKeyLabel } from "../../shell/getKeyLabel";
import type { KeyLayout } from "../../shell/KeyLayout";
import { FLICK_SHADOW } from "./bubbleShadow";
import type { FlickDirection } from "./KeyOverlay";

interface Props {
  keyLayout: KeyLayout;
  flicks: FlickSet;
  choice: FlickDirection;
}

/**
 * Key height for which the bubble shapes below were designed. They are scaled to the actual key.
 */
const REFERENCE_KEY_HEIGHT = 44;
/** How far the tip of the bubble overlaps the key. */
const BUBBLE_TIP_OVERLAP = 10;

/**
 * SVG outlines of the bubble for swipes to the left and upwards. The bubble's tip points to the
 * key. For the opposite directions, the outlines are mirrored.
 */
const HORIZONTAL_BUBBLE_SHAPE = {
  width: 87,
  height: 48,
  outline:
    "M 8.5 0 H 69 Q 74.5 0 77 5 L 85.5 21 Q 87 24 85.5 27 L 77 43 Q 74.5 48 69 48 H 8.5 A 8.5 8.5 0 0 1 0 39.5 V 8.5 A 8.5 8.5 0 0 1 8.5 0 Z",
};
const VERTICAL_BUBBLE_SHAPE = {
  width: 75,
  height: 60,
  outline:
    "M 8.5 0 H 66.5 A 8.5 8.5 0 0 1 75 8.5 V 42 Q 75 47.5 69 50 L 41 59 Q 37.5 60.3 34 59 L 6 50 Q 0 47.5 0 42 V 8.5 A 8.5 8.5 0 0 1 8.5 0 Z",
};
const LABEL_SIZE = { width: 75, height: 48 };

/** Preview of the character that lifting the finger would type. */
export function QuickSwipeFlickPreview({ keyLayout, flicks, choice }: Props) {
  const { text: color, bubble } = useKeyboardColors();
  const variant = flicks[choice];
  if (!variant || choice === "center") return null;
  const scale = keyLayout.height / REFERENCE_KEY_HEIGHT;
  const isHorizontal = choice === "left" || choice === "right";
  const isMirrored = choice === "right" || choice === "bottom";
  const { outline, ...size } = isHorizontal ? HORIZONTAL_BUBBLE_SHAPE : VERTICAL_BUBBLE_SHAPE;
  const width = size.width * scale;
  const height = size.height * scale;
  const { x, y } = keyLayout;
  const centerPosition = {
    left: x + (keyLayout.width - width) / 2,
    top: y + (keyLayout.height - height) / 2,
  };
  const position = {
    center: centerPosition,
    left: { ...centerPosition, left: x - width + BUBBLE_TIP_OVERLAP },
    right: { ...centerPosition, left: x + keyLayout.width - BUBBLE_TIP_OVERLAP },
    top: { ...centerPosition, top: y - height + BUBBLE_TIP_OVERLAP },
    bottom: { ...centerPosition, top: y + keyLayout.height - BUBBLE_TIP_OVERLAP },
  }[choice];
  const mirrorTransform = isHorizontal ? { scaleX: -1 } : { scaleY: -1 };
  return (
    <View style={[styles.bubble, { width, height }, position]}>
      <Svg
        viewBox={`0 0 ${size.width} ${size.height}`}
        style={[StyleSheet.absoluteFill, isMirrored && { transform: [mirrorTransform] }]}
      >
        <Path d={outline} fill={bubble} />
      </Svg>
      <View
        style={[
          styles.label,
          { width: LABEL_SIZE.width * scale, height: LABEL_SIZE.height * scale },
          isMirrored ? { right: 0, bottom: 0 } : { left: 0, top: 0 },
        ]}
      >
        <Text style={{ color, fontSize: 20 }}>{getKeyLabel(variant)}</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  bubble: { position: "absolute", filter: FLICK_SHADOW },
  label: { position: "absolute", alignItems: "center", justifyContent: "center" },
});
