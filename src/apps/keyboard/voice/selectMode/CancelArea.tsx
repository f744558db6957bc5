import { useEffect, useState } from "react";
import { Animated, StyleSheet } from "react-native";
import Svg, { Circle, Defs, LinearGradient, Stop } from "react-native-svg";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { getMotionDuration } from "../../../../ui/motion";
import { useKeyboardColors } from "../../keyboardColors";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { CANCEL_CIRCLE, checkPointInCancelArea } from "./cancelCircle";
import { type ModeTargetProps, useModeTarget } from "./useModeTarget";

const { radius } = CANCEL_CIRCLE;
/**
 * Initial horizontal scale of the circle. When the panel opens, an animation widens it from an
 * ellipse to a circle.
 */
const INITIAL_SCALE_X = 1.6 / 3;
/** Vertical offset of the circle while the finger is outside it. */
const INACTIVE_TRANSLATE_Y = 8;
const RING_WIDTH = 4;

/** Area in which the user can lift the finger to cancel the selection. */
export function CancelArea(props: ModeTargetProps) {
  const { ref, isHighlighted } = useModeTarget(props, checkPointInCancelArea);
  const { highlight, translateY, scaleX } = useCancelAreaAnimation(isHighlighted);
  const colors = useKeyboardColors();
  const { t } = useTranslation();
  // Wide enough to span the whole keyboard even at the initial scale.
  const width = useGestureInfoState((state) => state.containerWidth) / INITIAL_SCALE_X;
  return (
    <Animated.View
      ref={ref}
      pointerEvents="none"
      style={[styles.area, { width, marginLeft: -width / 2, transform: [{ translateY }] }]}
    >
      <Animated.View
        style={[
          StyleSheet.absoluteFill,
          { opacity: Animated.subtract(1, highlight), transform: [{ scaleX }] },
        ]}
      >
        <Disc width={width} color={colors.button} />
      </Animated.View>
      <Animated.View
        style={[StyleSheet.absoluteFill, { opacity: highlight, transform: [{ scaleX }] }]}
      >
        <Disc width={width} color={colors.disabledText} ring={colors.cancelRing} />
      </Animated.View>
      {isHighlighted && (
        <Text style={[styles.text, { color: colors.text }]}>
          {t("voice_dictation__select_mode__release_to_cancel")}
        </Text>
      )}
    </Animated.View>
  );
}

function useCancelAreaAnimation(isHighlighted: boolean) {
  const [{ highlight, translateY, scaleX }] = useState(() => ({
    highlight: new Animated.Value(0.5),
    translateY: new Animated.Value(0),
    scaleX: new Animated.Value(INITIAL_SCALE_X),
  }));
  useEffect(() => {
    startTimingAnimation(scaleX, 1, 200);
  }, [scaleX]);
  useEffect(() => {
    startTimingAnimation(highlight, isHighlighted ? 1 : 0, 200);
    startTimingAnimation(translateY, isHighlighted ? 0 : INACTIVE_TRANSLATE_Y, 150);
  }, [isHighlighted, highlight, translateY]);
  return { highlight, translateY, scaleX };
}

const startTimingAnimation = (value: Animated.Value, toValue: number, durationMs: number) =>
  Animated.timing(value, {
    toValue,
    duration: getMotionDuration(durationMs),
    useNativeDriver: true,
  }).start();

interface DiscProps {
  width: number;
  color: string;
  ring?: string;
}

/** Visible part of the circle, which fades out towards the keyboard's lower edge. */
function Disc({ width, color, ring }: DiscProps) {
  const gradientId = ring ? "chosenDisc" : "plainDisc";
  // Devices ignore the opacity in `stopColor` for gradients, so it is passed separately.
  const [, rgbChannels, opacity] = /^rgba(\(.+), (.+)\)$/.exec(color) ?? [];
  const stopColor = `rgb${rgbChannels})`;
  const centre = { cx: width / 2, cy: radius };
  return (
    <Svg width="100%" height="100%">
      <Defs>
        <LinearGradient
          id={gradientId}
          gradientUnits="userSpaceOnUse"
          x1={0}
          y1={0}
          x2={0}
          y2="100%"
        >
          <Stop offset={0} stopColor={stopColor} stopOpacity={opacity} />
          <Stop offset={1} stopColor={stopColor} stopOpacity={0} />
        </LinearGradient>
      </Defs>
      <Circle {...centre} r={radius} fill={`url(#${gradientId})`} />
      {ring && (
        <Circle
          {...centre}
          r={radius - RING_WIDTH / 2}
          fill="none"
          stroke={ring}
          strokeWidth={RING_WIDTH}
        />
      )}
    </Svg>
  );
}

const styles = StyleSheet.create({
  area: { position: "absolute", top: 88, bottom: 0, left: "50%" },
  text: { marginTop: 24, fontSize: 16, lineHeight: 20, textAlign: "center" },
});
