import { useInitMicrophoneRecorder } from "../../../../services/audio/useInitMicrophoneRecorder";
import { useInitVoiceRecorder } from "../../../../services/voice/useInitVoiceRecorder";
import { useInitAutoCloseAudio } from "../../keepActive/autoCloseAudio";
import { useInitPIPControl } from "./useInitPIPControl";

/** What the main app's own dictations need: those of the guides, and those that a link starts. */
export function MainAudioInit() {
  useInitMicrophoneRecorder();
  useInitVoiceRecorder();
  useInitPIPControl();
  useInitAutoCloseAudio();
  return null;
}
