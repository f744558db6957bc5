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
import { startLoop } from "../../../../ui/motion";
import { useKeyboardColors } from "../../keyboardColors";

interface Props {
  children: string;
  /** Of one sweep, in milliseconds. */
  duration?: number;
  style?: StyleProp<ViewStyle>;
}

const BAND = 30;
/** Light upon light, so that the band is brightest in its middle. */
const LAYERS = [BAND, 20, 10];

/** A line of text over which a light runs from left to right. */
export function ShimmerText({ children, duration = 2500, style }: Props) {
  const { quietOnStrong } = useKeyboardColors();
  const [width, setWidth] = useState(0);
  const [sweep] = useState(() => new Animated.Value(0));
  const isMeasured = width > 0;
  useEffect(() => {
    if (!isMeasured) return;
    sweep.setValue(0);
    return startLoop(
      Animated.timing(sweep, {
        toValue: 1,
        duration,
        easing: Easing.linear,
        useNativeDriver: true,
      }),
    );
  }, [sweep, duration, isMeasured]);

  return (
    <View
      style={[styles.box, style]}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
    >
      <Line color={quietOnStrong}>{children}</Line>
      {isMeasured &&
        LAYERS.map((layer) => (
          <Light key={layer} sweep={sweep} width={layer} textWidth={width}>
            {children}
          </Light>
        ))}
    </View>
  );
}

interface LightProps {
  children: string;
  sweep: Animated.Value;
  width: number;
  textWidth: number;
}

/** A moving window in which the same text stands still. */
function Light({ children, sweep, width, textWidth }: LightProps) {
  const { shimmer } = useKeyboardColors();
  const margin = (BAND - width) / 2;
  const from = margin - BAND;
  const to = margin + textWidth;
  const along = (start: number, end: number) =>
    sweep.interpolate({ inputRange: [0, 1], outputRange: [start, end] });
  return (
    <Animated.View
      aria-hidden
      style={[styles.window, { width, transform: [{ translateX: along(from, to) }] }]}
    >
      <Animated.View style={{ width: textWidth, transform: [{ translateX: along(-from, -to) }] }}>
        <Line color={shimmer}>{children}</Line>
      </Animated.View>
    </Animated.View>
  );
}

function Line({ children, color }: { children: string; color: string }) {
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
