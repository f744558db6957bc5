import { StyleSheet, View } from "react-native";
import { isNarrowLayoutWidth } from "../../../../foundation/platformConstants";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { VoiceButton } from "../button/VoiceButton";
import {
  getVoiceFooterRewriteButtonLeft,
  VOICE_FOOTER_ACTION_BUTTON_SIZE,
} from "../footer/footerLayout";

/**
 * How far the audio level's disc can extend below the page, in points. The value is larger than the
 * space below the page on any device.
 */
const BOTTOM_OVERFLOW = 100;
const BUTTON_SIZE = {
  width: VOICE_FOOTER_ACTION_BUTTON_SIZE,
  height: VOICE_FOOTER_ACTION_BUTTON_SIZE,
};

/**
 * Displays the audio level while the user speaks an instruction. Touches go to the transparent
 * rewrite button on top of it.
 */
export function RewriteSpeakButton() {
  const left = useGestureInfoState((state) =>
    getVoiceFooterRewriteButtonLeft(isNarrowLayoutWidth(state.containerWidth)),
  );
  return (
    <View aria-hidden pointerEvents="box-none" style={styles.clipArea}>
      <VoiceButton
        idleSize={BUTTON_SIZE}
        recordingSize={BUTTON_SIZE}
        calculateMaskScaleAnimValue={(level) => Math.min(2, 1 + 2 * level)}
        iconProps={EMPTY_ICON_PROPS}
        rippleProps={RIPPLE_PROPS}
        style={[styles.area, { left }]}
        maskStyle={styles.mask}
        contentStyle={styles.unscaled}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  // Clips the growing disc, so that it doesn't cover the text. The disc may still extend down to
  // the keyboard's lower edge.
  clipArea: { height: 60 + BOTTOM_OVERFLOW, marginBottom: -BOTTOM_OVERFLOW, overflow: "hidden" },
  area: {
    position: "absolute",
    bottom: BOTTOM_OVERFLOW,
    width: 2 * BUTTON_SIZE.width,
    height: 2 * BUTTON_SIZE.height,
    alignItems: "flex-start",
    justifyContent: "flex-end",
  },
  mask: { top: BUTTON_SIZE.height, left: 0 },
  // The button keeps its size. Only the disc behind it grows with the audio level.
  unscaled: { transform: [{ scale: 1 }] },
  bars: { width: 40, height: 40, gap: 2 },
});

const EMPTY_ICON_PROPS = { name: "" };
const RIPPLE_PROPS = { dotCount: 5, dotMinHeight: 2, dotMaxHeight: 20, style: styles.bars };
