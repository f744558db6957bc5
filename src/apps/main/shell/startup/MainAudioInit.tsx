import { useInitMicrophoneRecorder } from "../../../../services/audio/useInitMicrophoneRecorder";
import { useInitVoiceRecorder } from "../../../../services/voice/useInitVoiceRecorder";
import { useInitAutoCloseAudio } from "../../keepActive/autoCloseAudio";
import { useInitPIPControl } from "./useInitPIPControl";

/**
 * Prepares the main app for recording: on iOS for dictations that the keyboard starts with a link,
 * and everywhere for the microphone test on the Debug page.
 */
export function MainAudioInit() {
  useInitMicrophoneRecorder();
  useInitVoiceRecorder();
  useInitPIPControl();
  useInitAutoCloseAudio();
  return null;
}
