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
  const body = { x: left, y: top, width, height: HEIGHT };
  const outline = bubblePath({
    body,
    key: keyLayout,
    corner: CORNER,
    keyCorner: KEY_BORDER_RADIUS,
    hollow: HOLLOW,
  });
  return (
    <View style={[StyleSheet.absoluteFill, styles.layer]}>
      <Svg width="100%" height="100%" style={StyleSheet.absoluteFill}>
        <Path d={outline} fill={raisedKey} />
      </Svg>
      <View style={[styles.body, { left, top, width }]}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  layer: { filter: BUBBLE_SHADOW },
  body: { position: "absolute", height: HEIGHT, flexDirection: "row" },
});
