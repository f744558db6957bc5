import { Animated, StyleSheet, View } from "react-native";
import { isNarrowLayoutWidth } from "../../../../foundation/platformConstants";
import {
  footerOpacity,
  useIsDictationShown,
} from "../../../../keyboard-engine/recording/voiceMotion";
import { useTrackedTranscriptState } from "../../../../keyboard-engine/transcript/trackedTranscriptState";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { FooterDeleteButton } from "./FooterDeleteButton";
import { FooterReturnButton } from "./FooterReturnButton";
import { FooterSymbolKey } from "./FooterSymbolKey";
import {
  getVoiceFooterRewriteButtonLeft,
  getVoiceFooterRightClusterOffset,
  getVoiceFooterVerticalGap,
  VOICE_FOOTER_ACTION_BUTTON_SIZE,
} from "./footerLayout";
import { RedoButton } from "./RedoButton";
import { UndoButton } from "./UndoButton";

/** Small corrections without leaving the voice page. */
export function VoiceFooter() {
  const isNarrow = useGestureInfoState(({ containerWidth }) => isNarrowLayoutWidth(containerWidth));
  const isFaded = useIsDictationShown();
  const isRewriting = useTrackedTranscriptState((state) => state.isRewriting);
  if (isRewriting) return null;
  const gap = getVoiceFooterVerticalGap(isNarrow);
  return (
    <Animated.View
      // Nobody means to send a message with a button that cannot be seen.
      pointerEvents={isFaded ? "none" : "box-none"}
      aria-hidden={isFaded}
      style={[StyleSheet.absoluteFill, styles.footer, { opacity: footerOpacity() }]}
    >
      <View
        pointerEvents="box-none"
        style={[styles.left, { left: getVoiceFooterRewriteButtonLeft(isNarrow), gap }]}
      >
        <RedoButton />
        <UndoButton />
        <View pointerEvents="none" style={styles.rewriteButton} />
      </View>
      <FooterReturnButton isNarrowScreen={isNarrow} />
      <View
        pointerEvents="box-none"
        style={[styles.right, { right: getVoiceFooterRightClusterOffset(isNarrow), gap }]}
      >
        <FooterDeleteButton />
        <FooterSymbolKey />
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  footer: { alignItems: "center", justifyContent: "flex-end" },
  left: { position: "absolute", bottom: 0 },
  right: { position: "absolute", bottom: 0, alignItems: "flex-end" },
  rewriteButton: { height: VOICE_FOOTER_ACTION_BUTTON_SIZE },
});
