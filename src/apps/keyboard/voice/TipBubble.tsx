import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import Svg, { Path } from "react-native-svg";
import { useKeyboardColors } from "../keyboardColors";

interface Props {
  /** Direction in which the tooltip's arrow points. The arrow is on this side of the bubble. */
  pointerDirection: "down" | "up" | "left";
  id?: string;
  /** Style of the container with the bubble and its arrow. */
  style?: StyleProp<ViewStyle>;
  bubbleStyle?: StyleProp<ViewStyle>;
  pointerStyle?: StyleProp<ViewStyle>;
  children: ReactNode;
}

const POINTER_SHAPES = {
  down: { width: 12, height: 6, path: "M0 0H12L6 6Z" },
  up: { width: 12, height: 6, path: "M0 6H12L6 0Z" },
  left: { width: 6, height: 12, path: "M6 0V12L0 6Z" },
};

/** Tooltip that explains a control. It is dark in both colour schemes, and ignores touches. */
export function TipBubble({
  pointerDirection,
  id,
  style,
  bubbleStyle,
  pointerStyle,
  children,
}: Props) {
  const { tip, shadow } = useKeyboardColors();
  const { width, height, path } = POINTER_SHAPES[pointerDirection];
  // A tooltip that points to the left is at the keyboard's lower edge, where a shadow below it
  // would be cut off.
  const shadowOffset = pointerDirection === "left" ? "-4px -4px" : "0px 4px";
  const filter = `drop-shadow(${shadowOffset} 12px ${shadow})`;
  return (
    <View
      pointerEvents="none"
      id={id}
      testID={id}
      style={[styles.tip, styles[pointerDirection], { filter }, style]}
    >
      <View style={[styles.bubble, { backgroundColor: tip }, bubbleStyle]}>{children}</View>
      <Svg width={width} height={height} style={pointerStyle}>
        <Path d={path} fill={tip} />
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({
  tip: { alignItems: "center" },
  down: { flexDirection: "column" },
  up: { flexDirection: "column-reverse" },
  left: { flexDirection: "row-reverse" },
  bubble: {
    flexShrink: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    padding: 12,
    borderRadius: 12,
  },
});
