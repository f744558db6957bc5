import type { AppOnboardingProgress } from "../../../../foundation/native/stored/AppOnboardingState";
import { VoiceRecorderStatusEnum } from "../../../../foundation/native/stored/voiceEnums";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { hideNotice, showNotice } from "../../../../keyboard-engine/notices/notice";
import { useVoiceRecorderActions } from "../../../../keyboard-engine/recording/keyboardRecorderHooks";
import {
  InteractionModeEnum,
  speechModeActions,
  TranscriptionModeEnum,
} from "../../../../keyboard-engine/recording/speechModeState";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { useTrackedTranscriptState } from "../../../../keyboard-engine/transcript/trackedTranscriptState";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { isMicrophoneStarting } from "../isMicrophoneStarting";

const { IDLE, RECORDING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;

/** What the rewrite button does. All of it goes by the state as it is when the finger acts. */
export function useRewriteActions() {
  const tips = useVoiceTooltipState();
  const { startRecording, stopRecording } = useVoiceRecorderActions();

  /** The person has done what the tip said. */
  const learned = (isTipVisible: boolean, progress: AppOnboardingProgress) => {
    if (!isTipVisible) return;
    tips.hideAllTooltip();
    runBeside(appOnboardingStateActions.updateAppOnboardingState(progress));
  };

  const start = () => {
    const { isUndoing, isRedoing } = useTrackedTranscriptState.getState();
    if (isUndoing || isRedoing) return;
    hideNotice();
    learned(tips.startEditDictationTipVisible, { hasStartEditDictation: true });
    learned(tips.startEditSelectedTipVisible, { hasStartEditSelected: true });
    const transcriptionMode = TranscriptionModeEnum.REWRITE;
    speechModeActions.updateSpeechMode({
      transcriptionMode,
      interactionMode: InteractionModeEnum.HANDS_FREE,
    });
    runBeside(startRecording(transcriptionMode));
  };

  /** Comes twice from a tap, and the second time there is nothing left to finish. */
  const finish = () => {
    if (!isStoppable()) return;
    learned(tips.finishEditDictationTipVisible, { hasFinishEditDictation: true });
    learned(tips.finishEditSelectedTipVisible, { hasFinishEditSelected: true });
    runBeside(stopRecording());
  };

  const hold = () => {
    if (!isAtRest()) return;
    triggerKeyboardHaptic();
    if (tips.startEditDictationTipVisible || tips.startEditSelectedTipVisible) {
      tips.showRewriteHoldHintTip();
    } else {
      showNotice({ kind: "rewriteHold" });
    }
  };

  return { tap: () => (isAtRest() ? start() : finish()), finish, hold };
}

export const isStoppable = () => statusNow() === RECORDING && !isMicrophoneStarting();

const isAtRest = () => [IDLE, SUCCESS, ERROR].includes(statusNow());

const statusNow = () => useVoiceRecorderState.getState().status;
