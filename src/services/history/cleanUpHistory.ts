import { useEffect } from "react";
import { TIME_UNITS } from "../../foundation/configConstants";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { useIsClockTrusted } from "../api/securityService";
import type { VoiceHistoryModel } from "./VoiceHistoryModel";
import { voiceHistoryService } from "./voiceHistoryService";

/**
 * The maximum age of recordings. Older ones are deleted to save space, even if their history rows
 * are kept.
 */
const AUDIO_RETENTION_MS = 45 * TIME_UNITS.DAY;
const AUDIO_DELETION_BATCH_SIZE = 20;

/** Deletes expired history rows and old recordings. Returns the deleted rows. */
export async function cleanUpHistory(): Promise<VoiceHistoryModel[]> {
  const deletedRows = await voiceHistoryService.deleteHistoryByDurationSeconds();
  fireAndForget(
    voiceHistoryService.deleteHistoryAudioFiles(AUDIO_RETENTION_MS, AUDIO_DELETION_BATCH_SIZE),
  );
  return deletedRows;
}

type CleanUp = (reload?: boolean) => Promise<unknown>;

/**
 * Deletes expired history rows and old recordings when the main app starts and each time the
 * keyboard appears, and then every hour.
 */
export function useHistoryCleanUp(cleanUp: CleanUp = cleanUpHistory): void {
  // Clean up again when the device's clock becomes trusted, because nothing old is deleted before
  // that. This requires a response from the server, which may arrive long after launch.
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
