import { useInitMicrophoneRecorder } from "../../../../services/audio/useInitMicrophoneRecorder";
import { useInitVoiceRecorder } from "../../../../services/voice/useInitVoiceRecorder";
import { useInitAutoCloseAudio } from "../../keepActive/autoCloseAudio";
import { useInitPIPControl } from "./useInitPIPControl";

/**
 * Prepares the main app for recording. On iOS, the keyboard opens links to start dictations in the
 * main app. On both platforms, the Debug screen has a microphone test.
 */
export function MainAudioInit() {
  useInitMicrophoneRecorder();
  useInitVoiceRecorder();
  useInitPIPControl();
  useInitAutoCloseAudio();
  return null;
}
