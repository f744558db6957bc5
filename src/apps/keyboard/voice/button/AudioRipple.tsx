import { useEffect, useState } from "react";
import { Animated, Easing, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { useKeyboardColors } from "../../keyboardColors";
import { barHeights } from "./barHeights";

export interface AudioRippleProps {
  dotMinHeight?: number;
  dotMaxHeight?: number;
  dotCount?: number;
  dotStyle?: StyleProp<ViewStyle>;
  style?: StyleProp<ViewStyle>;
}

/** Bars that follow the voice. */
export function AudioRipple(props: AudioRippleProps) {
  const { dotMinHeight = 4, dotMaxHeight = 54, dotCount = 7, dotStyle, style } = props;
  const [heights] = useState(() =>
    Array.from({ length: dotCount }, () => new Animated.Value(dotMinHeight)),
  );
  // Levels come ten times a second: they move the bars without a new drawing.
  useEffect(() => {
    const bars = { count: heights.length, min: dotMinHeight, max: dotMaxHeight };
    const follow = (levels: number[] | undefined, before?: number[]) => {
      const targets = barHeights(levels ?? [], bars);
      const last = before && barHeights(before, bars);
      heights.forEach((height, bar) => {
        // In silence nothing moves.
        if (targets[bar] === last?.[bar]) return;
        Animated.timing(height, {
          toValue: targets[bar] ?? dotMinHeight,
          duration: levels ? 80 : 200,
          easing: Easing.linear,
          useNativeDriver: false,
        }).start();
      });
    };
    follow(useVoiceRecorderState.getState().audioRipplesData);
    return useVoiceRecorderState.subscribe((now, before) => {
      const { audioRipplesData: levels } = now;
      if (levels !== before.audioRipplesData) follow(levels, before.audioRipplesData);
    });
  }, [heights, dotMinHeight, dotMaxHeight]);

  const { onStrong } = useKeyboardColors();
  const dot = { width: dotMinHeight, maxHeight: dotMaxHeight, backgroundColor: onStrong };
  return (
    <View style={[styles.row, style]}>
      {heights.map((height, bar) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the bars never change places.
        <Animated.View key={bar} style={[styles.dot, dot, { height }, dotStyle]} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    width: 54,
    height: 54,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 4,
  },
  dot: { borderRadius: 10 },
});
