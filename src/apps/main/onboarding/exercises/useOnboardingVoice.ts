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
  /** What was said until now counts no more. */
  forget(): void;
}

/** Whether somebody has just spoken in this mode, here: not before, and not in another app. */
export function useOnboardingVoice(voiceSessionMode: VoiceSessionModeEnum): OnboardingVoice {
  /** The dictation that was seen to go on here: a text alone may be news from elsewhere. */
  const [heard, setHeard] = useState<string>();
  const forget = useCallback(() => setHeard(undefined), []);
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") forget();
    });
    return () => subscription.remove();
  }, [forget]);
  const { audioId, status, sessionMode, refinedText = "" } = useVoiceRecorderState();
  useEffect(() => {
    if (isDictationActive({ status })) setHeard(audioId);
  }, [audioId, status]);
  const isSuccessVoice =
    heard !== undefined &&
    audioId === heard &&
    status === VoiceRecorderStatusEnum.SUCCESS &&
    sessionMode === voiceSessionMode &&
    AppState.currentState === "active";
  return { isSuccessVoice, refinedText, forget };
}

interface Callbacks {
  onSuccess(refinedText: string): void;
  onReset?(): void;
}

/** Whether the sample has been spoken, until `onReset` begins it anew. */
export function useSpokenSample(
  { isSuccessVoice, refinedText, forget }: OnboardingVoice,
  callbacks: Callbacks,
): { isSuccess: boolean; onReset(): void } {
  const [isSuccess, setSuccess] = useState(false);
  const latest = useLatestRef(callbacks);
  useEffect(() => {
    if (!isSuccessVoice || !refinedText) return;
    const timer = setTimeout(() => {
      setSuccess(true);
      latest.current.onSuccess(refinedText);
    }, 0);
    return () => clearTimeout(timer);
  }, [isSuccessVoice, refinedText, latest]);
  const onReset = () => {
    forget();
    setSuccess(false);
    callbacks.onReset?.();
  };
  return { isSuccess, onReset };
}
