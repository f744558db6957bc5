import type { AppOnboardingProgress } from "../../../../foundation/native/stored/AppOnboardingState";
import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { hideNotice, showNotice } from "../../../../keyboard-engine/notices/notice";
import { useVoiceRecorderActions } from "../../../../keyboard-engine/recording/keyboardRecorderHooks";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { useTrackedTranscriptState } from "../../../../keyboard-engine/transcript/trackedTranscriptState";

/** Returns the handlers of the rewrite button. */
export function useRewriteActions() {
  const tips = useVoiceTooltipState();
  const { startRecording, stopRecording } = useVoiceRecorderActions();

  /** Hides a tip after the user has followed it, and saves the onboarding progress. */
  const completeTip = (isTipVisible: boolean, progress: AppOnboardingProgress) => {
    if (!isTipVisible) return;
    tips.hideAllTooltip();
    fireAndForget(appOnboardingStateActions.updateAppOnboardingState(progress));
  };

  const startRewrite = () => {
    // Hide the hint about long presses. On a busy device, a tap may first count as a long press.
    hideNotice();
    const { isUndoing, isRedoing } = useTrackedTranscriptState.getState();
    if (isUndoing || isRedoing) return;
    completeTip(tips.startEditDictationTipVisible, { hasStartEditDictation: true });
    completeTip(tips.startEditSelectedTipVisible, { hasStartEditSelected: true });
    fireAndForget(startRecording(VoiceSessionModeEnum.COMMAND));
  };

  const stopRewrite = () => {
    completeTip(tips.finishEditDictationTipVisible, { hasFinishEditDictation: true });
    completeTip(tips.finishEditSelectedTipVisible, { hasFinishEditSelected: true });
    fireAndForget(stopRecording());
  };

  const showHoldHint = () => {
    triggerKeyboardHaptic();
    if (tips.startEditDictationTipVisible || tips.startEditSelectedTipVisible) {
      tips.showRewriteHoldHintTip();
    } else {
      showNotice({ kind: "rewriteHold" });
    }
  };

  return { startRewrite, stopRewrite, showHoldHint };
}
