import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import { useKeyboardColors } from "../../keyboardColors";
import { bubblePath } from "../../shell/bubblePath";
import type { KeyLayout } from "../../shell/KeyLayout";
import { KEY_BORDER_RADIUS } from "../keys/KeyCell";
import { BUBBLE_SHADOW } from "./bubbleShadow";

/** Of the body, and how far it stands over the key. */
const HEIGHT = 54;
const ABOVE = 8;

const CORNER = 8;
const HOLLOW = 10;

interface Props {
  keyLayout: KeyLayout;
  left: number;
  width: number;
  children: ReactNode;
}

/** Rises from its key and is one shape with it. */
export function KeyBubble({ keyLayout, left, width, children }: Props) {
  const { raisedKey } = useKeyboardColors();
  const top = Math.max(0, keyLayout.y - ABOVE - HEIGHT);
  const bottom = keyLayout.y + keyLayout.height;
  const outline = bubblePath({
    body: { x: 0, y: 0, width, height: HEIGHT },
    key: { ...keyLayout, x: keyLayout.x - left, y: keyLayout.y - top },
    corner: CORNER,
    keyCorner: KEY_BORDER_RADIUS,
    hollow: HOLLOW,
  });
  return (
    <View style={[styles.bubble, { left, top, width, height: bottom - top }]}>
      <View style={[styles.shadow, { width }]} />
      <Svg
        // Phones leave out the fraction, and with it a part of the edge.
        width={Math.ceil(width)}
        height={Math.ceil(bottom - top)}
        style={StyleSheet.absoluteFill}
      >
        <Path d={outline} fill={raisedKey} />
      </Svg>
      <View style={styles.body}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  bubble: { position: "absolute" },
  shadow: {
    position: "absolute",
    height: HEIGHT,
    borderRadius: CORNER,
    boxShadow: BUBBLE_SHADOW,
  },
  body: { height: HEIGHT, flexDirection: "row" },
});
