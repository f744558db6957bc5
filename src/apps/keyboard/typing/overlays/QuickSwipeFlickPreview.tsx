import { StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import type { FlickSet } from "../../../../input-methods/InputMethod";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import type { KeyLayout } from "../../shell/KeyLayout";
import { labelOf } from "../../shell/labelOf";
import { FLICK_SHADOW } from "./bubbleShadow";
import type { FlickDirection } from "./KeyOverlay";

interface Props {
  keyLayout: KeyLayout;
  flicks: FlickSet;
  choice: FlickDirection;
}

/** Drawn beside a key of this height, and scaled with it. */
const KEY_HEIGHT = 44;
/** How far the tip reaches into the key. */
const TIP = 10;

/** A label whose tip points at the key to its right, or below it. */
const SIDEWAYS = {
  width: 87,
  height: 48,
  outline:
    "M 8.5 0 H 69 Q 74.5 0 77 5 L 85.5 21 Q 87 24 85.5 27 L 77 43 Q 74.5 48 69 48 H 8.5 A 8.5 8.5 0 0 1 0 39.5 V 8.5 A 8.5 8.5 0 0 1 8.5 0 Z",
};
const UPRIGHT = {
  width: 75,
  height: 60,
  outline:
    "M 8.5 0 H 66.5 A 8.5 8.5 0 0 1 75 8.5 V 42 Q 75 47.5 69 50 L 41 59 Q 37.5 60.3 34 59 L 6 50 Q 0 47.5 0 42 V 8.5 A 8.5 8.5 0 0 1 8.5 0 Z",
};
const LABEL = { width: 75, height: 48 };

/** What a quick swipe types if the finger lifts now. */
export function QuickSwipeFlickPreview({ keyLayout, flicks, choice }: Props) {
  const { text: color, bubble } = useKeyboardColors();
  const entry = flicks[choice];
  if (!entry || choice === "center") return null;
  const scale = keyLayout.height / KEY_HEIGHT;
  const isSideways = choice === "left" || choice === "right";
  const isMirrored = choice === "right" || choice === "bottom";
  const { outline, ...size } = isSideways ? SIDEWAYS : UPRIGHT;
  const width = size.width * scale;
  const height = size.height * scale;
  const { x, y } = keyLayout;
  const middle = {
    left: x + (keyLayout.width - width) / 2,
    top: y + (keyLayout.height - height) / 2,
  };
  const place = {
    center: middle,
    left: { ...middle, left: x - width + TIP },
    right: { ...middle, left: x + keyLayout.width - TIP },
    top: { ...middle, top: y - height + TIP },
    bottom: { ...middle, top: y + keyLayout.height - TIP },
  }[choice];
  const mirror = isSideways ? { scaleX: -1 } : { scaleY: -1 };
  return (
    <View style={[styles.tag, { width, height }, place]}>
      <Svg
        viewBox={`0 0 ${size.width} ${size.height}`}
        style={[StyleSheet.absoluteFill, isMirrored && { transform: [mirror] }]}
      >
        <Path d={outline} fill={bubble} />
      </Svg>
      <View
        style={[
          styles.label,
          { width: LABEL.width * scale, height: LABEL.height * scale },
          isMirrored ? { right: 0, bottom: 0 } : { left: 0, top: 0 },
        ]}
      >
        <Text style={{ color, fontSize: 20 }}>{labelOf(entry)}</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  tag: { position: "absolute", filter: FLICK_SHADOW },
  label: { position: "absolute", alignItems: "center", justifyContent: "center" },
});
