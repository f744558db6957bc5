import { audioCacheService } from "../audio/files/audioCacheService";
import { database } from "./database";
import { BaseRepository } from "./sqlite/BaseRepository";
import { where } from "./sqlite/query";
import { VoiceHistoryModel } from "./VoiceHistoryModel";

/** Reads and writes the history rows, which both apps share. */
export const historyRepository = new BaseRepository(database, VoiceHistoryModel);

/** Returns the folders of all recordings that have a row, with the ID of the user who owns them. */
export async function readOwnerByFolder(): Promise<Map<string, string | null>> {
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
