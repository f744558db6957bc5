import { useEffect } from "react";
import { microphoneRecorderService } from "../../../services/audio/microphoneRecorderService";
import { microphoneRecorderStateActions } from "../../../services/audio/microphoneRecorderStore";
import { useInitMicrophoneRecorder } from "../../../services/audio/useInitMicrophoneRecorder";
import { useRecoverRecordings } from "../../../services/history/recoverRecordings";
import { useInitVoiceHistory } from "../../../services/history/voiceHistoryState";
import { useInitVoiceRecorder } from "../../../services/voice/useInitVoiceRecorder";

const { replaceMicrophoneRecorderState } = microphoneRecorderStateActions;

export function VoiceInit() {
  useInitMicrophoneRecorder();
  useInitVoiceRecorder();
  useInitVoiceHistory();
  useRecoverRecordings();
  useEffect(() => {
    replaceMicrophoneRecorderState(microphoneRecorderService.state).catch((error) => {
      console.error("[VoiceInit] the microphone's state was not shared", error);
    });
  }, []);
  return null;
}
