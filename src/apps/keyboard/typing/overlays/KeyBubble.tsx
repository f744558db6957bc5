import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import { useKeyboardColors } from "../../keyboardColors";
import { createBubblePath } from "../../shell/createBubblePath";
import type { KeyLayout } from "../../shell/KeyLayout";
import { KEY_BORDER_RADIUS } from "../keys/KeyCell";
import { BUBBLE_SHADOW } from "./bubbleShadow";

/** Height of the bubble's upper part, and its distance from the key. */
const BODY_HEIGHT = 54;
const GAP_ABOVE_KEY = 8;

const CORNER_RADIUS = 8;
const INNER_CORNER_RADIUS = 10;

interface Props {
  keyLayout: KeyLayout;
  left: number;
  width: number;
  children: ReactNode;
}

/** Bubble above a pressed key. Its outline also encloses the key. */
export function KeyBubble({ keyLayout, left, width, children }: Props) {
  const { raisedKey } = useKeyboardColors();
  const top = Math.max(0, keyLayout.y - GAP_ABOVE_KEY - BODY_HEIGHT);
  const bottom = keyLayout.y + keyLayout.height;
  const outline = createBubblePath({
    body: { x: 0, y: 0, width, height: BODY_HEIGHT },
    key: { ...keyLayout, x: keyLayout.x - left, y: keyLayout.y - top },
    cornerRadius: CORNER_RADIUS,
    keyCornerRadius: KEY_BORDER_RADIUS,
    filletRadius: INNER_CORNER_RADIUS,
  });
  return (
    <View style={[styles.bubble, { left, top, width, height: bottom - top }]}>
      <View style={[styles.shadow, { width }]} />
      <Svg
        // Round sizes up, because devices round fractional sizes down and would cut off part of the
        // bubble's edge.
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
    height: BODY_HEIGHT,
    borderRadius: CORNER_RADIUS,
    boxShadow: BUBBLE_SHADOW,
  },
  body: { height: BODY_HEIGHT, flexDirection: "row" },
});
