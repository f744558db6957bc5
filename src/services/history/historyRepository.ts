import { audioCacheService } from "../audio/files/audioCacheService";
import { database } from "./database";
import { BaseRepository } from "./sqlite/BaseRepository";
import { where } from "./sqlite/query";
import { VoiceHistoryModel } from "./VoiceHistoryModel";

/** Reads and writes the history rows. The keyboard and the main app share them. */
export const historyRepository = new BaseRepository(database, VoiceHistoryModel);

/**
 * Returns the owner's ID for each recording with a history row, keyed by the recording's folder.
 */
export async function readOwnersByFolder(): Promise<Map<string, string | null>> {
  const rows = await historyRepository.getByQuery(
    [where("audio_local_path", "!=", null)],
    ["audio_local_path", "user_id"],
  );
  return new Map(
    rows.map(({ audio_local_path: path, user_id }) => [
      audioCacheService.getAudioDirPath(path),
      user_id,
    ]),
  );
}
