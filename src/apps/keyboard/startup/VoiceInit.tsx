import { useEffect } from "react";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { microphoneRecorderService } from "../../../services/audio/microphoneRecorderService";
import { microphoneRecorderStateActions } from "../../../services/audio/microphoneRecorderStore";
import { useInitMicrophoneRecorder } from "../../../services/audio/useInitMicrophoneRecorder";
import { useHistoryCleanUp } from "../../../services/history/cleanUpHistory";
import { useRecoverRecordingsOnce } from "../../../services/history/recoverRecordings";
import { useInitVoiceRecorder } from "../../../services/voice/useInitVoiceRecorder";

const { replaceMicrophoneRecorderState } = microphoneRecorderStateActions;

export function VoiceInit() {
  useInitMicrophoneRecorder();
  useInitVoiceRecorder();
  useHistoryCleanUp();
  useRecoverRecordingsOnce();
  useEffect(() => {
    fireAndForget(replaceMicrophoneRecorderState(microphoneRecorderService.state));
  }, []);
  return null;
}
