import { audioCacheService } from "../audio/files/audioCacheService";
import { database } from "./database";
import { BaseRepository } from "./sqlite/BaseRepository";
import { where } from "./sqlite/query";
import { VoiceHistoryModel } from "./VoiceHistoryModel";

/** Both apps write to the same rows. */
export const historyRepository = new BaseRepository(database, VoiceHistoryModel);

/** Of all recordings that a row tells of: their folders, and whose they are. */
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
