import { cancelVoiceRecording } from "../../../keyboard-engine/cancelVoiceRecording";
import { InteractionModeEnum, useSpeechModeState } from "../../../keyboard-engine/speechModeState";
import { microphoneRecorderService } from "../../../services/audio/microphoneRecorderService";
import { microphoneRecorderStateActions } from "../../../services/audio/microphoneRecorderStore";
import { VoiceRecorderStatusEnum } from "../../../services/voice/voiceEnums";
import { voiceRecorderService } from "../../../services/voice/voiceRecorderService";
import {
  useVoiceRecorderState,
  voiceRecorderStateActions,
} from "../../../services/voice/voiceRecorderStore";

const { STARTING, RECORDING, PROCESSING } = VoiceRecorderStatusEnum;

/**
 * The keyboard goes: the microphone must not run on unseen, nor a text land in
 * whatever field comes next.
 */
export function endDictation(): void {
  if (isUnderWay()) cancelVoiceRecording().catch(() => {});
  voiceRecorderService
    .stopService()
    .then(showClosed)
    .catch((error) => console.error("The microphone was not closed:", error));
}

/** By now nobody in the keyboard follows the services, and the main app reads what was last told. */
async function showClosed(): Promise<void> {
  await microphoneRecorderStateActions.replaceMicrophoneRecorderState(
    microphoneRecorderService.state,
  );
  await voiceRecorderStateActions.replaceVoiceRecorderState(voiceRecorderService.state);
}

/** From the tap on, before the session itself has heard of it. */
function isUnderWay(): boolean {
  const { status } = useVoiceRecorderState.getState();
  return (
    status === STARTING ||
    status === RECORDING ||
    status === PROCESSING ||
    useSpeechModeState.getState().interactionMode !== InteractionModeEnum.IDLE
  );
}
