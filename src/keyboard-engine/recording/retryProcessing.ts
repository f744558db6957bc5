import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { readKeyboardInputContext } from "../../services/voice/keyboardInputContext";
import { useVoiceRecorderState } from "../../services/voice/voiceRecorderStore";
import { getContextSnapshot } from "../host/contextSnapshot";
import { trackedTranscriptActions } from "../transcript/trackedTranscriptActions";
import { InteractionModeEnum, speechModeActions, TranscriptionModeEnum } from "./speechModeState";

const { IDLE, ERROR, PROCESSING } = VoiceRecorderStatusEnum;

const TRANSCRIPTION_MODES: Partial<Record<VoiceSessionModeEnum, TranscriptionModeEnum>> = {
  [VoiceSessionModeEnum.COMMAND]: TranscriptionModeEnum.REWRITE,
  [VoiceSessionModeEnum.TRANSLATION]: TranscriptionModeEnum.TRANSLATION,
};

/** The recording whose text can be asked for again. */
function failedRecording() {
  const { audioId, status, sessionMode } = useVoiceRecorderState.getState();
  return audioId && (status === IDLE || status === ERROR) ? { audioId, sessionMode } : null;
}

/** Asks again for the text of the last recording, which goes where it was meant to go. */
export async function retryProcessing(): Promise<void> {
  const recording = failedRecording();
  if (!recording) return;
  const context = await readKeyboardInputContext();
  // Meanwhile another dictation may have begun.
  if (!context || failedRecording()?.audioId !== recording.audioId) return;
  trackedTranscriptActions.updateTrackedTranscript({
    pendingSnapshot: getContextSnapshot(context),
  });
  const { sessionMode } = recording;
  speechModeActions.updateSpeechMode({
    transcriptionMode:
      (sessionMode && TRANSCRIPTION_MODES[sessionMode]) ?? TranscriptionModeEnum.DICTATION,
    interactionMode: InteractionModeEnum.HANDS_FREE,
  });
  useVoiceRecorderState.setState({ timestamp: Date.now(), status: PROCESSING });
  await darwinEventBusService.emit("onRetryAudioProcessing");
}
