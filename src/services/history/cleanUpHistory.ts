import { useEffect } from "react";
import { TIME_UNITS } from "../../foundation/configConstants";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { useIsClockTrusted } from "../api/securityService";
import type { VoiceHistoryModel } from "./VoiceHistoryModel";
import { voiceHistoryService } from "./voiceHistoryService";

/**
 * Recordings that are older than this are deleted even if their history rows are kept, because they
 * take up most of the space.
 */
const AUDIO_RETENTION_MS = 45 * TIME_UNITS.DAY;
const AUDIO_BATCH_SIZE = 20;

/** Deletes expired history rows and old recordings. Returns the deleted rows. */
export async function cleanUpHistory(): Promise<VoiceHistoryModel[]> {
  const deletedRows = await voiceHistoryService.deleteHistoryByDurationSeconds();
  fireAndForget(voiceHistoryService.deleteHistoryAudioFiles(AUDIO_RETENTION_MS, AUDIO_BATCH_SIZE));
  return deletedRows;
}

type CleanUp = (reload?: boolean) => Promise<unknown>;

/** Cleans up the history when the app starts and every hour. Both apps do this. */
export function useHistoryCleanUp(cleanUp: CleanUp = cleanUpHistory): void {
  // Nothing is deleted by age while the clock isn't trusted. It may become trusted long after the
  // start, because the server has to respond first.
  const isClockTrusted = useIsClockTrusted();
  // biome-ignore lint/correctness/useExhaustiveDependencies: run again once the clock is trusted.
  useEffect(() => {
    fireAndForget(cleanUp(false));
  }, [isClockTrusted, cleanUp]);
  useEffect(() => {
    const timer = setInterval(() => fireAndForget(cleanUp()), TIME_UNITS.HOUR);
    return () => clearInterval(timer);
  }, [cleanUp]);
}
