import { useEffect } from "react";
import { TIME_UNITS } from "../../foundation/configConstants";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { useIsClockTrusted } from "../api/securityService";
import type { VoiceHistoryModel } from "./VoiceHistoryModel";
import { voiceHistoryService } from "./voiceHistoryService";

/** Recordings go before their rows do: they take the room. */
const AUDIO_RETENTION_MS = 45 * TIME_UNITS.DAY;
const AUDIO_BATCH_SIZE = 20;

/** Removes what nobody wants to keep any longer, and old recordings. */
export async function cleanUpHistory(): Promise<VoiceHistoryModel[]> {
  const deletedRows = await voiceHistoryService.deleteHistoryByDurationSeconds();
  fireAndForget(voiceHistoryService.deleteHistoryAudioFiles(AUDIO_RETENTION_MS, AUDIO_BATCH_SIZE));
  return deletedRows;
}

type CleanUp = (reload?: boolean) => Promise<unknown>;

/** At the start and every hour, in both apps. */
export function useHistoryCleanUp(cleanUp: CleanUp = cleanUpHistory): void {
  // Nothing goes by its age before: the first answer may come long after the start.
  const isClockTrusted = useIsClockTrusted();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs again once that is known.
  useEffect(() => {
    fireAndForget(cleanUp(false));
  }, [isClockTrusted, cleanUp]);
  useEffect(() => {
    const timer = setInterval(() => fireAndForget(cleanUp()), TIME_UNITS.HOUR);
    return () => clearInterval(timer);
  }, [cleanUp]);
}
