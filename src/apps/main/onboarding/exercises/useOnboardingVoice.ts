import { useCallback, useEffect, useState } from "react";
import { AppState } from "react-native";
import {
  VoiceRecorderStatusEnum,
  type VoiceSessionModeEnum,
} from "../../../../foundation/native/stored/voiceEnums";
import { isDictationActive } from "../../../../services/voice/dictation";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

export interface OnboardingVoice {
  isSuccessVoice: boolean;
  refinedText: string;
  /** Discards the result of the last dictation. */
  resetVoice(): void;
}

/**
 * Returns whether the user has successfully dictated in the given mode during this exercise.
 * Ignores earlier dictations and dictations into other apps.
 */
export function useOnboardingVoice(voiceSessionMode: VoiceSessionModeEnum): OnboardingVoice {
  /**
   * ID of the last dictation that was active during this exercise. Without it, a dictation into
   * another app could complete the exercise.
   */
  const [localAudioId, setLocalAudioId] = useState<string>();
  const resetVoice = useCallback(() => setLocalAudioId(undefined), []);
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") resetVoice();
    });
    return () => subscription.remove();
  }, [resetVoice]);
  const { audioId, status, sessionMode, refinedText = "" } = useVoiceRecorderState();
  useEffect(() => {
    if (isDictationActive({ status })) setLocalAudioId(audioId);
  }, [audioId, status]);
  const isSuccessVoice =
    localAudioId !== undefined &&
    audioId === localAudioId &&
    status === VoiceRecorderStatusEnum.SUCCESS &&
    sessionMode === voiceSessionMode &&
    AppState.currentState === "active";
  return { isSuccessVoice, refinedText, resetVoice };
}

interface SampleCallbacks {
  onSuccess(refinedText: string): void;
  onReset?(): void;
}

/**
 * Returns whether the user has completed the exercise by dictating, and a function that restarts
 * the exercise.
 */
export function useSampleCompletion(
  { isSuccessVoice, refinedText, resetVoice }: OnboardingVoice,
  callbacks: SampleCallbacks,
): { isSuccess: boolean; onReset(): void } {
  const [isSuccess, setSuccess] = useState(false);
  const latestCallbacks = useLatestRef(callbacks);
  useEffect(() => {
    if (!isSuccessVoice || !refinedText) return;
    const timer = setTimeout(() => {
      setSuccess(true);
      latestCallbacks.current.onSuccess(refinedText);
    }, 0);
    return () => clearTimeout(timer);
  }, [isSuccessVoice, refinedText, latestCallbacks]);
  const onReset = () => {
    resetVoice();
    setSuccess(false);
    callbacks.onReset?.();
  };
  return { isSuccess, onReset };
}
