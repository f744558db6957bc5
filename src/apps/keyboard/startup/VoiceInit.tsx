import { useEffect } from "react";
import { runBeside } from "../../../foundation/tasks/runBeside";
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
    runBeside(replaceMicrophoneRecorderState(microphoneRecorderService.state));
  }, []);
  return null;
}
