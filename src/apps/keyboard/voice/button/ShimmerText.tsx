import { useEffect, useState } from "react";
import {
  Animated,
  Easing,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  View,
  type ViewStyle,
} from "react-native";
import { Text } from "../../../../ui/controls/Text";
import { startAnimationLoop } from "../../../../ui/motion";
import { useKeyboardColors } from "../../keyboardColors";

interface Props {
  children: string;
  /** Duration of one sweep of the light band, in milliseconds. */
  duration?: number;
  style?: StyleProp<ViewStyle>;
}

const BAND_WIDTH = 30;
/**
 * Widths of the layers that form the light band. They overlap, so that the band is brightest in the
 * middle.
 */
const LAYER_WIDTHS = [BAND_WIDTH, 20, 10];

/** Line of text with a shimmer effect: a band of light moves across it from left to right. */
export function ShimmerText({ children, duration = 2500, style }: Props) {
  const { mutedTextOnPrimary } = useKeyboardColors();
  const [width, setWidth] = useState(0);
  const [sweepProgress] = useState(() => new Animated.Value(0));
  const isMeasured = width > 0;
  useEffect(() => {
    if (!isMeasured) return;
    sweepProgress.setValue(0);
    return startAnimationLoop(
      Animated.timing(sweepProgress, {
        toValue: 1,
        duration,
        easing: Easing.linear,
        useNativeDriver: true,
      }),
    );
  }, [sweepProgress, duration, isMeasured]);

  return (
    <View
      style={[styles.box, style]}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
    >
      <TextLine color={mutedTextOnPrimary}>{children}</TextLine>
      {isMeasured &&
        LAYER_WIDTHS.map((layerWidth) => (
          <ShimmerLayer
            key={layerWidth}
            sweepProgress={sweepProgress}
            width={layerWidth}
            textWidth={width}
          >
            {children}
          </ShimmerLayer>
        ))}
    </View>
  );
}

interface ShimmerLayerProps {
  children: string;
  sweepProgress: Animated.Value;
  width: number;
  textWidth: number;
}

/**
 * Moving rectangle that reveals a brighter copy of the text. The copy moves in the opposite
 * direction, and therefore always covers the original text exactly.
 */
function ShimmerLayer({ children, sweepProgress, width, textWidth }: ShimmerLayerProps) {
  const { shimmer } = useKeyboardColors();
  const margin = (BAND_WIDTH - width) / 2;
  const startX = margin - BAND_WIDTH;
  const endX = margin + textWidth;
  const interpolateSweep = (start: number, end: number) =>
    sweepProgress.interpolate({ inputRange: [0, 1], outputRange: [start, end] });
  return (
    <Animated.View
      aria-hidden
      style={[
        styles.window,
        { width, transform: [{ translateX: interpolateSweep(startX, endX) }] },
      ]}
    >
      <Animated.View
        style={{ width: textWidth, transform: [{ translateX: interpolateSweep(-startX, -endX) }] }}
      >
        <TextLine color={shimmer}>{children}</TextLine>
      </Animated.View>
    </Animated.View>
  );
}

function TextLine({ children, color }: { children: string; color: string }) {
  const style: TextStyle[] = [styles.text, { color }];
  return (
    <Text numberOfLines={1} ellipsizeMode="clip" style={style}>
      {children}
    </Text>
  );
}

const styles = StyleSheet.create({
  box: { overflow: "hidden" },
  window: { position: "absolute", top: 0, bottom: 0, left: 0, overflow: "hidden" },
  text: { fontSize: 16, lineHeight: 20, fontWeight: "600", textAlign: "center" },
});
