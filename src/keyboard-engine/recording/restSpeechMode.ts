import { trackedTranscriptActions } from "../transcript/trackedTranscriptActions";
import { InteractionModeEnum, speechModeActions, TranscriptionModeEnum } from "./speechModeState";

/** The voice controls are back at dictation, and no text is expected. */
export function restSpeechMode(): void {
  speechModeActions.updateSpeechMode({
    transcriptionMode: TranscriptionModeEnum.DICTATION,
    interactionMode: InteractionModeEnum.IDLE,
  });
  trackedTranscriptActions.updateTrackedTranscript({ pendingSnapshot: undefined });
}
