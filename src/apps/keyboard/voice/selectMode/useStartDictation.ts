import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useVoiceRecorderActions } from "../../../../keyboard-engine/recording/keyboardRecorderHooks";
import { opacityAnim as controlsOpacity } from "../../../../keyboard-engine/recording/voiceAnimations";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";

const { TRANSCRIPT, TRANSLATION } = VoiceSessionModeEnum;
const { updateAppOnboardingState } = appOnboardingStateActions;

/** Starts the kind of dictation that somebody has chosen. */
export function useStartDictation() {
  const { startDictationTipVisible, startTranslationTipVisible, hideAllTooltip } =
    useVoiceTooltipState();
  const { startRecording } = useVoiceRecorderActions();
  return (mode: VoiceSessionModeEnum) => {
    // The onboarding asks for one of the two, and only that one starts.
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
    // What a recording hides is covered as yet: nobody has to see it go.
    controlsOpacity.setValue(0);
    fireAndForget(startRecording(mode));
  };
}
