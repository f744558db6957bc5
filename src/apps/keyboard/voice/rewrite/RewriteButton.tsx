import { useEffect } from "react";
import { AccessibilityInfo } from "react-native";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../../../foundation/native/stored/voiceEnums";
import { isNarrowLayoutWidth } from "../../../../foundation/platformConstants";
import { useInputContext } from "../../../../keyboard-engine/host/keyboardContext";
import { useIsDictationShown } from "../../../../keyboard-engine/recording/voiceAnimations";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { useTrackedTranscriptState } from "../../../../keyboard-engine/transcript/trackedTranscriptState";
import { useIsDictationActive } from "../../../../services/voice/dictation";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { getProcessLabel } from "../button/useVoiceAnimated";
import { resolveVoiceFooterRewriteLayout } from "../footer/footerLayout";
import { SpotlightBlur } from "../panel/SpotlightBlur";
import { RewriteActionButton } from "./RewriteActionButton";
import { RewriteTip } from "./RewriteTip";
import { RewriteTitle } from "./RewriteTitle";

const { PROCESSING } = VoiceRecorderStatusEnum;

/**
 * Button for rewriting text by voice, with its title and tips. It is hidden while the user dictates
 * new text, and if there is no text to rewrite.
 */
export function RewriteButton() {
  const isRewriting = useIsDictationActive(VoiceSessionModeEnum.COMMAND);
  const isDictating = useIsDictationShown();
  /** The voice button replaces this button while the server is processing the instruction. */
  const isProcessing = useVoiceRecorderState(({ status }) => status === PROCESSING);
  useProcessingAnnouncement(isRewriting && isProcessing);
  const isWritingResult = useTrackedTranscriptState((state) => state.isRewriting);
  const hasTextToRewrite = useHasTextToRewrite();
  const tips = useVoiceTooltipState();
  const { buttonLeft, titleLeft } = resolveVoiceFooterRewriteLayout(
    useGestureInfoState((state) => isNarrowLayoutWidth(state.containerWidth)),
  );

  const isForDictation =
    isDictating || tips.startDictationTipVisible || tips.startTranslationTipVisible;
  if (isProcessing || isWritingResult || (isForDictation && !isRewriting)) return null;

  const hasStartTip = tips.startEditDictationTipVisible || tips.startEditSelectedTipVisible;
  const hasFinishTip = tips.finishEditDictationTipVisible || tips.finishEditSelectedTipVisible;
  return (
    <>
      {hasStartTip && <SpotlightBlur />}
      {(isRewriting || hasTextToRewrite) && (
        <>
          {hasStartTip || hasFinishTip ? (
            <RewriteTip type={hasStartTip ? "start" : "finish"} rewriteButtonLeft={buttonLeft} />
          ) : (
            <RewriteTitle style={{ left: titleLeft }} />
          )}
          <RewriteActionButton left={buttonLeft} isInvisible={isRewriting} />
        </>
      )}
    </>
  );
}

/**
 * Announces the progress to screen readers, because the focused rewrite button has disappeared and
 * another button displays the progress.
 */
function useProcessingAnnouncement(isProcessing: boolean): void {
  const processMode = useVoiceRecorderState((state) => state.processMode);
  useEffect(() => {
    if (isProcessing) AccessibilityInfo.announceForAccessibility(getProcessLabel(processMode));
  }, [isProcessing, processMode]);
}

/** Whether there is any text to rewrite: selected text, or the last dictated or rewritten text. */
function useHasTextToRewrite(): boolean {
  const { selectedText } = useInputContext();
  const hasTrackedText = useTrackedTranscriptState(
    ({ contextStack, currentIndex }) => contextStack[currentIndex] !== undefined,
  );
  return hasTrackedText || selectedText !== "";
}
