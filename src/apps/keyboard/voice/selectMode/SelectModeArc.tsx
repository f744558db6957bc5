import { useEffect, useState } from "react";
import { Animated, StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { getMotionDuration } from "../../../../ui/motion";
import { useKeyboardColors } from "../../keyboardColors";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { CurvedText } from "./CurvedText";
import { checkPointInCancelArea } from "./cancelCircle";
import { CENTER_GAP, type Curve, createCurvePath, insetCurve, type KeyboardHalf } from "./curves";
import { type ModeTargetProps, useModeTarget } from "./useModeTarget";
import { useTextWidth } from "./useTextWidth";

interface Props extends ModeTargetProps {
  side: KeyboardHalf;
  label: string;
}

const BAND_WIDTH = 56;
const BAND_CURVE: Curve = { x: BAND_WIDTH / 2, y: BAND_WIDTH / 2, width: 590, height: 609 };
/**
 * Distance between the middle of the band and the text's baseline. Centres the letters vertically
 * on the band.
 */
const BASELINE_OFFSET = 6.5;
const FONT_SIZE = 18;

/**
 * Arc for selecting a mode. Its touch area is one half of the keyboard, except for the cancel
 * circle.
 */
export function SelectModeArc({ side, label, ...targetProps }: Props) {
  const { ref, isHighlighted } = useModeTarget(
    targetProps,
    (gesture) =>
      !checkPointInCancelArea(gesture) &&
      side * (gesture.absoluteX - gesture.containerWidth / 2) > 0,
  );
  const highlight = useHighlightAnimation(isHighlighted);
  const colors = useKeyboardColors();
  const { onTouchIn, onTouchRelease } = targetProps;
  const [labelWidth, measuringView] = useTextWidth(label, FONT_SIZE);
  const bandProps = { side, label, labelWidth };
  return (
    <View ref={ref} style={[styles.arc, side === -1 ? styles.left : styles.right]}>
      {measuringView}
      {/* Cross-fades two arcs with different colours, because animating the colour of a single arc
          would re-render the SVG in every frame. */}
      <Animated.View style={{ opacity: Animated.subtract(1, highlight) }}>
        <ArcBand
          {...bandProps}
          bandColor={colors.button}
          labelColor={colors.arcLabel}
          onPressIn={onTouchIn}
          onPress={onTouchRelease}
        />
      </Animated.View>
      <Animated.View pointerEvents="none" style={[StyleSheet.absoluteFill, { opacity: highlight }]}>
        <ArcBand {...bandProps} bandColor={colors.text} labelColor={colors.textOnPrimary} />
      </Animated.View>
    </View>
  );
}

function useHighlightAnimation(isHighlighted: boolean): Animated.Value {
  const [highlight] = useState(() => new Animated.Value(0));
  useEffect(() => {
    if (isHighlighted) triggerKeyboardHaptic();
    Animated.timing(highlight, {
      toValue: isHighlighted ? 1 : 0,
      duration: getMotionDuration(150),
      useNativeDriver: true,
    }).start();
  }, [isHighlighted, highlight]);
  return highlight;
}

interface ArcBandProps {
  side: KeyboardHalf;
  label: string;
  labelWidth: number;
  bandColor: string;
  labelColor: string;
  onPressIn?(): void;
  onPress?(): void;
}

/** Renders the part of the arc that is inside the keyboard. */
function ArcBand({ side, label, labelWidth, bandColor, labelColor, ...touchProps }: ArcBandProps) {
  const width = useGestureInfoState((state) => state.containerWidth) / 2 - CENTER_GAP;
  const height = useGestureInfoState((state) => state.containerHeight);
  return (
    <Svg width={width} height={height} viewBox={`${side === -1 ? -width : 0} 0 ${width} ${height}`}>
      <Path
        d={createCurvePath(side, BAND_CURVE)}
        fill="none"
        stroke={bandColor}
        strokeWidth={BAND_WIDTH}
        strokeLinecap="round"
        {...touchProps}
      />
      <CurvedText
        side={side}
        curve={insetCurve(BAND_CURVE, BASELINE_OFFSET)}
        availableWidth={width}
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
