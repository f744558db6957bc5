import { Animated, StyleSheet, View } from "react-native";
import { isNarrowLayoutWidth } from "../../../../foundation/platformConstants";
import {
  getFooterOpacity,
  useIsDictationShown,
} from "../../../../keyboard-engine/recording/voiceAnimations";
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

/** Footer of the voice page, with buttons for redo, undo, return, delete and "@". */
export function VoiceFooter() {
  const isNarrow = useGestureInfoState(({ containerWidth }) => isNarrowLayoutWidth(containerWidth));
  const isDictating = useIsDictationShown();
  const isRewriting = useTrackedTranscriptState((state) => state.isRewriting);
  if (isRewriting) return null;
  const gap = getVoiceFooterVerticalGap(isNarrow);
  return (
    <Animated.View
      // The buttons are invisible during a dictation, so they must ignore touches. Otherwise, a tap
      // could accidentally send a message.
      pointerEvents={isDictating ? "none" : "box-none"}
      aria-hidden={isDictating}
      style={[StyleSheet.absoluteFill, styles.footer, { opacity: getFooterOpacity() }]}
    >
      <View
        pointerEvents="box-none"
        style={[styles.left, { left: getVoiceFooterRewriteButtonLeft(isNarrow), gap }]}
      >
        <RedoButton />
        <UndoButton />
        {/* Reserves space for the rewrite button, which `VoicePage` renders. */}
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
