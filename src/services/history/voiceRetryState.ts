import { useEffect } from "react";
import { create } from "zustand";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { type VoiceRetryStart, voiceRetryService } from "./voiceRetryService";

const { PROCESSING } = VoiceRecorderStatusEnum;

/** The uploads in progress, keyed by the ID of their history row. */
export const useVoiceRetryState = create<Readonly<Record<string, VoiceRetryStart>>>()(() => ({}));

export const voiceRetryActions = {
  async startRetryByHistoryId(id: string): Promise<void> {
    if (useVoiceRetryState.getState()[id]) return;
    await voiceRetryService.retryByHistoryId(id);
  },
  cancelRetryByHistoryId: (id: string) => voiceRetryService.cancelByHistoryId(id),
};

/** Tracks the uploads in progress while the component is mounted. */
export function useInitVoiceRetry(): void {
  useEffect(() => {
    const subscription = voiceRetryService.addListener("onRetryHistoryChange", ({ id }, change) => {
      const { [id]: _, ...others } = useVoiceRetryState.getState();
      const next = change.status === PROCESSING ? { ...others, [id]: change } : others;
      useVoiceRetryState.setState(next, true);
    });
    return () => subscription.remove();
  }, []);
}
