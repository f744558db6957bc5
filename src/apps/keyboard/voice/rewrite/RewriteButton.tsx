import { useEffect } from "react";
import { AccessibilityInfo } from "react-native";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../../../foundation/native/stored/voiceEnums";
import { isNarrowLayoutWidth } from "../../../../foundation/platformConstants";
import { useInputContext } from "../../../../keyboard-engine/host/keyboardContext";
import { useIsDictationShown } from "../../../../keyboard-engine/recording/voiceMotion";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { useTrackedTranscriptState } from "../../../../keyboard-engine/transcript/trackedTranscriptState";
import { useIsDictationActive } from "../../../../services/voice/dictation";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { processLabel } from "../button/useVoiceAnimated";
import { resolveVoiceFooterRewriteLayout } from "../footer/footerLayout";
import { SpotlightBlur } from "../panel/SpotlightBlur";
import { RewriteControl } from "./RewriteControl";
import { RewriteTip } from "./RewriteTip";
import { RewriteTitle } from "./RewriteTitle";

const { PROCESSING } = VoiceRecorderStatusEnum;

/** Offers to change a text by voice, when there is one, and says how. */
export function RewriteButton() {
  const isRewriting = useIsDictationActive(VoiceSessionModeEnum.COMMAND);
  const isBusy = useIsDictationShown();
  /** Until its text stands there, the voice button says what goes on. */
  const isAwaited = useVoiceRecorderState(({ status }) => status === PROCESSING);
  useAnnouncement(isRewriting && isAwaited);
  const isWriting = useTrackedTranscriptState((state) => state.isRewriting);
  const hasTarget = useHasTarget();
  const tips = useVoiceTooltipState();
  const { buttonLeft, titleLeft } = resolveVoiceFooterRewriteLayout(
    useGestureInfoState((state) => isNarrowLayoutWidth(state.containerWidth)),
  );

  const isForDictation = isBusy || tips.startDictationTipVisible || tips.startTranslationTipVisible;
  if (isAwaited || isWriting || (isForDictation && !isRewriting)) return null;

  const hasStartTip = tips.startEditDictationTipVisible || tips.startEditSelectedTipVisible;
  const hasFinishTip = tips.finishEditDictationTipVisible || tips.finishEditSelectedTipVisible;
  return (
    <>
      {hasStartTip && <SpotlightBlur />}
      {(isRewriting || hasTarget) && (
        <>
          {hasStartTip || hasFinishTip ? (
            <RewriteTip type={hasStartTip ? "start" : "finish"} rewriteButtonLeft={buttonLeft} />
          ) : (
            <RewriteTitle style={{ left: titleLeft }} />
          )}
          <RewriteControl left={buttonLeft} isUnseen={isRewriting} />
        </>
      )}
    </>
  );
}

/** The button that had a screen reader's focus has gone, and another one says what is done. */
function useAnnouncement(isAwaited: boolean): void {
  const processMode = useVoiceRecorderState((state) => state.processMode);
  useEffect(() => {
    if (isAwaited) AccessibilityInfo.announceForAccessibility(processLabel(processMode));
  }, [isAwaited, processMode]);
}

/** The selection, or else what the keyboard wrote last. */
function useHasTarget(): boolean {
  const { selectedText } = useInputContext();
  const hasWritten = useTrackedTranscriptState(
    ({ contextStack, currentIndex }) => contextStack[currentIndex] !== undefined,
  );
  return hasWritten || selectedText !== "";
}
