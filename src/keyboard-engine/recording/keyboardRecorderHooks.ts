import { useMemo } from "react";
import type { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { useKeyboardContext } from "../host/keyboardContext";
import { startVoiceRecording } from "./startVoiceRecording";
import { useMainAppHealthCheck } from "./useMainAppHealthCheck";
import { useVoiceFeedback } from "./voiceAnimations";
import { cancelRecording, retryProcessing, stopRecording } from "./voiceControls";

/** Returns the actions of the voice buttons. `voiceRecorderService` runs the dictation itself. */
export function useVoiceRecorderActions() {
  const { hostAppBundleId } = useKeyboardContext();
  return useMemo(
    () => ({
      startRecording: (mode: VoiceSessionModeEnum) => startVoiceRecording(mode, hostAppBundleId),
      stopRecording,
      cancelRecording,
      retryProcessing,
    }),
    [hostAppBundleId],
  );
}

/**
 * Sets up the feedback during a dictation, such as the progress animation. On iOS, also checks that
 * the main app is still running.
 */
export function useInitVoiceRecorder(): void {
  useMainAppHealthCheck();
  useVoiceFeedback();
}
