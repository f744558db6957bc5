import { useEffect, useState } from "react";
import { Animated, Easing, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { useKeyboardColors } from "../../keyboardColors";
import { getAudioBarHeights } from "./getAudioBarHeights";

export interface AudioRippleProps {
  dotMinHeight?: number;
  dotMaxHeight?: number;
  dotCount?: number;
  dotStyle?: StyleProp<ViewStyle>;
  style?: StyleProp<ViewStyle>;
}

/** Row of bars that shows the audio level of the recording. */
export function AudioRipple(props: AudioRippleProps) {
  const { dotMinHeight = 4, dotMaxHeight = 54, dotCount = 7, dotStyle, style } = props;
  const [heights] = useState(() =>
    Array.from({ length: dotCount }, () => new Animated.Value(dotMinHeight)),
  );
  // Use animated values, because audio levels arrive ten times per second and must not re-render
  // the component.
  useEffect(() => {
    const barOptions = { count: heights.length, min: dotMinHeight, max: dotMaxHeight };
    const animateBars = (levels: number[] | undefined, previousLevels?: number[]) => {
      const targetHeights = getAudioBarHeights(levels ?? [], barOptions);
      const previousHeights = previousLevels && getAudioBarHeights(previousLevels, barOptions);
      heights.forEach((height, index) => {
        // Skip bars whose height stays the same. During silence, this applies to all of them.
        if (targetHeights[index] === previousHeights?.[index]) return;
        Animated.timing(height, {
          toValue: targetHeights[index] ?? dotMinHeight,
          duration: levels ? 80 : 200,
          easing: Easing.linear,
          useNativeDriver: false,
        }).start();
      });
    };
    animateBars(useVoiceRecorderState.getState().audioRipplesData);
    return useVoiceRecorderState.subscribe((current, previous) => {
      const { audioRipplesData: levels } = current;
      if (levels !== previous.audioRipplesData) animateBars(levels, previous.audioRipplesData);
    });
  }, [heights, dotMinHeight, dotMaxHeight]);

  const { textOnPrimary } = useKeyboardColors();
  const dot = { width: dotMinHeight, maxHeight: dotMaxHeight, backgroundColor: textOnPrimary };
  return (
    <View style={[styles.row, style]}>
      {heights.map((height, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the order of the bars never changes
        <Animated.View key={index} style={[styles.dot, dot, { height }, dotStyle]} />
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
