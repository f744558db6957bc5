import { darwinEventBusService } from "../foundation/darwinEventBusService";
import { VoiceRecorderStatusEnum } from "../services/voice/voiceEnums";
import { useVoiceRecorderState } from "../services/voice/voiceRecorderStore";
import { InteractionModeEnum, speechModeActions, TranscriptionModeEnum } from "./speechModeState";
import { trackedTranscriptActions } from "./trackedTranscriptState";

/** The keyboard is at rest at once, whatever the dictation that this ends is doing. */
export async function cancelVoiceRecording(): Promise<void> {
  useVoiceRecorderState.setState(
    { timestamp: Date.now(), status: VoiceRecorderStatusEnum.IDLE },
    true,
  );
  speechModeActions.updateSpeechMode({
    transcriptionMode: TranscriptionModeEnum.DICTATION,
    interactionMode: InteractionModeEnum.IDLE,
  });
  trackedTranscriptActions.updateTrackedTranscript({ pendingSnapshot: undefined });
  await darwinEventBusService.emit("onCancelVoiceRecording");
}
