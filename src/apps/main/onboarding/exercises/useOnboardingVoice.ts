import { useCallback, useEffect, useState } from "react";
import { AppState } from "react-native";
import {
  VoiceRecorderStatusEnum,
  type VoiceSessionModeEnum,
} from "../../../../foundation/native/stored/voiceEnums";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import {
  syncVoiceRecorderState,
  useVoiceRecorderState,
} from "../../../../services/voice/voiceRecorderStore";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

export interface OnboardingVoice {
  isSuccessVoice: boolean;
  refinedText: string;
  /** What was said until now counts no more. */
  forget(): void;
}

/** Whether somebody has just spoken in this mode, here: not before, and not in another app. */
export function useOnboardingVoice(voiceSessionMode: VoiceSessionModeEnum): OnboardingVoice {
  /** The dictation that counts no more; undefined until the phone has told of the last one. */
  const [earlier, setEarlier] = useState<string>();
  const forget = useCallback(() => {
    setEarlier(undefined);
    runBeside(syncVoiceRecorderState().finally(() => setEarlier(lastSuccess())));
  }, []);
  useEffect(() => {
    forget();
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") forget();
    });
    return () => subscription.remove();
  }, [forget]);
  const { audioId, status, sessionMode, refinedText = "" } = useVoiceRecorderState();
  const isSuccessVoice =
    earlier !== undefined &&
    audioId !== earlier &&
    status === VoiceRecorderStatusEnum.SUCCESS &&
    sessionMode === voiceSessionMode &&
    AppState.currentState === "active";
  return { isSuccessVoice, refinedText, forget };
}

function lastSuccess(): string {
  const { status, audioId = "" } = useVoiceRecorderState.getState();
  return status === VoiceRecorderStatusEnum.SUCCESS ? audioId : "";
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
