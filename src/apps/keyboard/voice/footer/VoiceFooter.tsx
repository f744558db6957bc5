import { useEffect } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { isNarrowLayoutWidth } from "../../../../foundation/platformConstants";
import { SCREEN_WIDTH } from "../../../../foundation/screenConstants";
import {
  speechModeActions,
  useSpeechModeState,
} from "../../../../keyboard-engine/recording/speechModeState";
import { useTranscriptProcessState } from "../../../../keyboard-engine/transcript/transcriptProcessState";
import { useIsDictationUnderWay } from "../../shell/dictationUnderWay";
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
  const isNarrow = useGestureInfoState(({ containerWidth }) =>
    isNarrowLayoutWidth(containerWidth || SCREEN_WIDTH),
  );
  const opacity = useSpeechModeState((state) => state.opacityAnim);
  const isFaded = useIsDictationUnderWay();
  useEffect(() => {
    // Its movement stops halfway when the person turns to another page.
    if (isFaded) speechModeActions.setOpacityInvisible();
    else speechModeActions.setOpacityVisible();
  }, [isFaded]);
  const isWriting = useTranscriptProcessState((state) => state.processMode !== undefined);
  if (isWriting) return null;
  const gap = getVoiceFooterVerticalGap(isNarrow);
  return (
    <Animated.View
      // Nobody means to send a message with a button that cannot be seen.
      pointerEvents={isFaded ? "none" : "box-none"}
      style={[StyleSheet.absoluteFill, styles.footer, { opacity }]}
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
