import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useVoiceRecorderActions } from "../../../../keyboard-engine/recording/keyboardRecorderHooks";
import { opacityAnim as controlsOpacity } from "../../../../keyboard-engine/recording/voiceAnimations";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";

const { TRANSCRIPT, TRANSLATION } = VoiceSessionModeEnum;
const { updateAppOnboardingState } = appOnboardingStateActions;

/** Returns a function that starts a dictation in the given mode. */
export function useStartDictation() {
  const { startDictationTipVisible, startTranslationTipVisible, hideAllTooltip } =
    useVoiceTooltipState();
  const { startRecording } = useVoiceRecorderActions();
  return (mode: VoiceSessionModeEnum) => {
    // While the onboarding explains one of the two modes, the user can't start the other one.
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
    // Hide the controls without an animation, because the panel for selecting a mode usually still
    // covers them.
    controlsOpacity.setValue(0);
    fireAndForget(startRecording(mode));
  };
}
