import { useEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { useKeyboardColors } from "../../keyboardColors";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { CurvedText } from "./CurvedText";
import { checkPointInCancelArea } from "./cancelCircle";
import { type Curve, curvePath, inside, MIDDLE_GAP, type Side } from "./curves";
import { type ModeTargetProps, useModeTarget } from "./useModeTarget";
import { useTextWidth } from "./useTextWidth";

interface Props extends ModeTargetProps {
  side: Side;
  label: string;
}

const WIDTH = 56;
const BAND: Curve = { x: WIDTH / 2, y: WIDTH / 2, width: 590, height: 609 };
/** Puts the middle of the letters on the middle of the band. */
const BASELINE = 6.5;
const FONT_SIZE = 18;

/** A band over one half of the keyboard. All of that half above the cancel circle counts as it. */
export function SelectModeArc({ side, label, ...target }: Props) {
  const { ref, isHighlighted } = useModeTarget(
    target,
    (gesture) =>
      !checkPointInCancelArea(gesture) &&
      side * (gesture.absoluteX - gesture.containerWidth / 2) > 0,
  );
  const highlight = useHighlight(isHighlighted);
  const colors = useKeyboardColors();
  const { onTouchIn, onTouchRelease } = target;
  const [labelWidth, ruler] = useTextWidth(label, FONT_SIZE);
  const drawing = { side, label, labelWidth };
  return (
    <View ref={ref} style={[styles.arc, side === -1 ? styles.left : styles.right]}>
      {ruler}
      {/* One drawing fades over the other: a new colour would draw the arc anew for each picture. */}
      <Animated.View style={{ opacity: Animated.subtract(1, highlight) }}>
        <Band
          {...drawing}
          bandColor={colors.button}
          labelColor={colors.arcLabel}
          onPressIn={onTouchIn}
          onPress={onTouchRelease}
        />
      </Animated.View>
      <Animated.View pointerEvents="none" style={[StyleSheet.absoluteFill, { opacity: highlight }]}>
        <Band {...drawing} bandColor={colors.text} labelColor={colors.onStrong} />
      </Animated.View>
    </View>
  );
}

function useHighlight(isHighlighted: boolean): Animated.Value {
  const [highlight] = useState(() => new Animated.Value(0));
  useEffect(() => {
    if (isHighlighted) triggerKeyboardHaptic();
    Animated.timing(highlight, {
      toValue: isHighlighted ? 1 : 0,
      duration: 150,
      useNativeDriver: true,
    }).start();
  }, [isHighlighted, highlight]);
  return highlight;
}

interface BandProps {
  side: Side;
  label: string;
  labelWidth: number;
  bandColor: string;
  labelColor: string;
  onPressIn?(): void;
  onPress?(): void;
}

/** Only as much of the band as the keyboard shows. */
function Band({ side, label, labelWidth, bandColor, labelColor, ...touch }: BandProps) {
  const width = useGestureInfoState((state) => state.containerWidth) / 2 - MIDDLE_GAP;
  const height = useGestureInfoState((state) => state.containerHeight);
  return (
    <Svg width={width} height={height} viewBox={`${side === -1 ? -width : 0} 0 ${width} ${height}`}>
      <Path
        d={curvePath(side, BAND)}
        fill="none"
        stroke={bandColor}
        strokeWidth={WIDTH}
        strokeLinecap="round"
        {...touch}
      />
      <CurvedText
        side={side}
        curve={inside(BAND, BASELINE)}
        room={width}
        fontSize={FONT_SIZE}
        textWidth={labelWidth}
        color={labelColor}
      >
        {label}
      </CurvedText>
    </Svg>
  );
}

const styles = StyleSheet.create({
  arc: { position: "absolute", top: 24 },
  left: { left: 0 },
  right: { right: 0 },
});
