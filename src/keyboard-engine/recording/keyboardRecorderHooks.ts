import { useMemo } from "react";
import type { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { useKeyboardContext } from "../host/keyboardContext";
import { startVoiceRecording } from "./startVoiceRecording";
import { useMainAppHealthCheck } from "./useMainAppHealthCheck";
import { useVoiceFeedback } from "./voiceAnimations";
import { cancelRecording, retryProcessing, stopRecording } from "./voiceControls";

/** Actions of the voice buttons. The dictation itself runs in `voiceRecorderService`. */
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
 * Plays haptic feedback, animates the progress and, on iOS, checks that the main app is running.
 */
export function useInitVoiceRecorder(): void {
  useMainAppHealthCheck();
  useVoiceFeedback();
}
