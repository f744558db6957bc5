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
 * Tells whether the user has just dictated in this mode while the exercise was displayed. Earlier
 * dictations and those into other apps don't count.
 */
export function useOnboardingVoice(voiceSessionMode: VoiceSessionModeEnum): OnboardingVoice {
  /**
   * The dictation that was active while the exercise was displayed. Without this check, the text of
   * a dictation into another app could complete the exercise.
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

/** Tells whether the user has dictated the sample text. `onReset` restarts the exercise. */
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
