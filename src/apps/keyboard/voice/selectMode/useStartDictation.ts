import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useVoiceRecorderActions } from "../../../../keyboard-engine/recording/keyboardRecorderHooks";
import { opacityAnim as controlsOpacity } from "../../../../keyboard-engine/recording/voiceAnimations";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";

const { TRANSCRIPT, TRANSLATION } = VoiceSessionModeEnum;
const { updateAppOnboardingState } = appOnboardingStateActions;

/** Returns a function that starts a dictation in the selected mode. */
export function useStartDictation() {
  const { startDictationTipVisible, startTranslationTipVisible, hideAllTooltip } =
    useVoiceTooltipState();
  const { startRecording } = useVoiceRecorderActions();
  return (mode: VoiceSessionModeEnum) => {
    // While the onboarding explains one of the two modes, the other one doesn't start.
    if (startDictationTipVisible) {
      if (mode !== TRANSCRIPT) return;
      hideAllTooltip();
      fireAndForget(updateAppOnboardingState({ hasStartDictation: true }));
    }
    if (startTranslationTipVisible) {
      if (mode !== TRANSLATION) return;
      hideAllTooltip();
      fireAndForget(updateAppOnboardingState({ hasStartTranslation: true }));
    }
    // The panel still covers the controls that are hidden during a recording, so they need no
    // animation.
    controlsOpacity.setValue(0);
    fireAndForget(startRecording(mode));
  };
}
