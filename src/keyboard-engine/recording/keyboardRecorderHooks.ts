import { useMemo } from "react";
import type { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { useKeyboardContext } from "../host/keyboardContext";
import { startVoiceRecording } from "./startVoiceRecording";
import { useMainAppHealthCheck } from "./useMainAppHealthCheck";
import { useVoiceFeedback } from "./voiceAnimations";
import { cancelRecording, retryProcessing, stopRecording } from "./voiceControls";

/** What the voice controls can do. The dictation itself runs in the voice services. */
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

/** Lets the keyboard answer to every state of a dictation, whoever caused it. */
export function useInitVoiceRecorder(): void {
  useMainAppHealthCheck();
  useVoiceFeedback();
}
