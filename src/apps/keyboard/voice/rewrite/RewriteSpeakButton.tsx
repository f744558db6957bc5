import { StyleSheet, View } from "react-native";
import { isNarrowLayoutWidth } from "../../../../foundation/platformConstants";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { VoiceButton } from "../button/VoiceButton";
import {
  getVoiceFooterRewriteButtonLeft,
  VOICE_FOOTER_ACTION_BUTTON_SIZE,
} from "../footer/footerLayout";

/** More than there is under the page on any phone. */
const BELOW = 100;
const SIZE = { width: VOICE_FOOTER_ACTION_BUTTON_SIZE, height: VOICE_FOOTER_ACTION_BUTTON_SIZE };

/** Follows the voice. The rewrite button lies over it, unseen, and takes the touches. */
export function RewriteSpeakButton() {
  const left = useGestureInfoState((state) =>
    getVoiceFooterRewriteButtonLeft(isNarrowLayoutWidth(state.containerWidth)),
  );
  return (
    <View aria-hidden pointerEvents="box-none" style={styles.strip}>
      <VoiceButton
        idleSize={SIZE}
        recordingSize={SIZE}
        calculateMaskScaleAnimValue={(level) => Math.min(2, 1 + 2 * level)}
        iconProps={NO_ICON}
        rippleProps={RIPPLE}
        style={[styles.area, { left }]}
        maskStyle={styles.mask}
        contentStyle={styles.still}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  // The disc may swell down to the keyboard's edge, but not over the text.
  strip: { height: 60 + BELOW, marginBottom: -BELOW, overflow: "hidden" },
  area: {
    position: "absolute",
    bottom: BELOW,
    width: 2 * SIZE.width,
    height: 2 * SIZE.height,
    alignItems: "flex-start",
    justifyContent: "flex-end",
  },
  mask: { top: SIZE.height, left: 0 },
  // Only the disc behind it swells.
  still: { transform: [{ scale: 1 }] },
  bars: { width: 40, height: 40, gap: 2 },
});

const NO_ICON = { name: "" };
const RIPPLE = { dotCount: 5, dotMinHeight: 2, dotMaxHeight: 20, style: styles.bars };
