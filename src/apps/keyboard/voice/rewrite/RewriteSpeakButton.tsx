import { StyleSheet, View } from "react-native";
import { isNarrowLayoutWidth } from "../../../../foundation/platformConstants";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { VoiceButton } from "../button/VoiceButton";
import {
  getVoiceFooterRewriteButtonLeft,
  VOICE_FOOTER_ACTION_BUTTON_SIZE,
} from "../footer/footerLayout";

/** More than there is under the page on any phone. */
const BOTTOM_OVERFLOW = 100;
const BUTTON_SIZE = {
  width: VOICE_FOOTER_ACTION_BUTTON_SIZE,
  height: VOICE_FOOTER_ACTION_BUTTON_SIZE,
};

/** Follows the voice. The rewrite button lies over it, unseen, and takes the touches. */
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
  // The disc may swell down to the keyboard's edge, but not over the text.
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
  // Only the disc behind it swells.
  unscaled: { transform: [{ scale: 1 }] },
  bars: { width: 40, height: 40, gap: 2 },
});

const EMPTY_ICON_PROPS = { name: "" };
const RIPPLE_PROPS = { dotCount: 5, dotMinHeight: 2, dotMaxHeight: 20, style: styles.bars };
