import { useEffect } from "react";
import { runBeside } from "../../../foundation/tasks/runBeside";
import { microphoneRecorderService } from "../../../services/audio/microphoneRecorderService";
import { microphoneRecorderStateActions } from "../../../services/audio/microphoneRecorderStore";
import { useInitMicrophoneRecorder } from "../../../services/audio/useInitMicrophoneRecorder";
import { useHistoryCleanUp } from "../../../services/history/cleanHistory";
import { useRecoverRecordings } from "../../../services/history/recoverRecordings";
import { useInitVoiceRecorder } from "../../../services/voice/useInitVoiceRecorder";

const { replaceMicrophoneRecorderState } = microphoneRecorderStateActions;

export function VoiceInit() {
  useInitMicrophoneRecorder();
  useInitVoiceRecorder();
  useHistoryCleanUp();
  useRecoverRecordings();
  useEffect(() => {
    runBeside(replaceMicrophoneRecorderState(microphoneRecorderService.state));
  }, []);
  return null;
}
