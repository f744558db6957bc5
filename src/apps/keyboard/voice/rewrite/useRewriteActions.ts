import type { AppOnboardingProgress } from "../../../../foundation/native/stored/AppOnboardingState";
import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { showNotice } from "../../../../keyboard-engine/notices/notice";
import { useVoiceRecorderActions } from "../../../../keyboard-engine/recording/keyboardRecorderHooks";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { useTrackedTranscriptState } from "../../../../keyboard-engine/transcript/trackedTranscriptState";

/** What the rewrite button does. */
export function useRewriteActions() {
  const tips = useVoiceTooltipState();
  const { startRecording, stopRecording } = useVoiceRecorderActions();

  /** The person has done what the tip said. */
  const learned = (isTipVisible: boolean, progress: AppOnboardingProgress) => {
    if (!isTipVisible) return;
    tips.hideAllTooltip();
    fireAndForget(appOnboardingStateActions.updateAppOnboardingState(progress));
  };

  const start = () => {
    const { isUndoing, isRedoing } = useTrackedTranscriptState.getState();
    if (isUndoing || isRedoing) return;
    learned(tips.startEditDictationTipVisible, { hasStartEditDictation: true });
    learned(tips.startEditSelectedTipVisible, { hasStartEditSelected: true });
    fireAndForget(startRecording(VoiceSessionModeEnum.COMMAND));
  };

  const stop = () => {
    learned(tips.finishEditDictationTipVisible, { hasFinishEditDictation: true });
    learned(tips.finishEditSelectedTipVisible, { hasFinishEditSelected: true });
    fireAndForget(stopRecording());
  };

  const hold = () => {
    triggerKeyboardHaptic();
    if (tips.startEditDictationTipVisible || tips.startEditSelectedTipVisible) {
      tips.showRewriteHoldHintTip();
    } else {
      showNotice({ kind: "rewriteHold" });
    }
  };

  return { start, stop, hold };
}
