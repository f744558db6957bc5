import { useEffect } from "react";
import { TALVORAN_APP_VERSION } from "../../foundation/configConstants";
import { DEFAULT_AUDIO_CACHE_DIR, joinPath } from "../../foundation/files/paths";
import { FileSystemModule } from "../../foundation/native/FileSystemModule";
import { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { appSettingService } from "../../foundation/settings/appSettingService";
import { runBeside } from "../../foundation/tasks/runBeside";
import { uuidV4 } from "../../foundation/uuid";
import { audioCacheService } from "../audio/files/audioCacheService";
import { findSoundFile } from "../audio/files/findSoundFile";
import { recordingLength, SHORTEST_RECORDING } from "../audio/files/recordingLength";
import { readUserInfo } from "../person/userInfo";
import { isUnderWay } from "../voice/dictation";
import { database } from "./database";
import { where } from "./sqlite/query";
import { voiceHistoryService } from "./voiceHistoryService";

/** When this runtime began. What has changed since may still be in use. */
const START = Date.now();
/** The user comes first, who has just called the keyboard up. */
const PATIENCE = 5000;
let hasRun = false;

/** Puts in order, once for each runtime, what one that was killed has left behind. */
export function useRecoverRecordings(): void {
  useEffect(() => {
    if (hasRun) return;
    const timer = setInterval(() => {
      // After a clock was set back, it would look like one of long ago.
      if (isUnderWay()) return;
      clearInterval(timer);
      hasRun = true;
      runBeside(recoverRecordings(START));
    }, PATIENCE);
    return () => clearInterval(timer);
  }, []);
}

/** Every recording from before that time ends up with a row that can be sent again, or goes. */
export async function recoverRecordings(before: number): Promise<void> {
  if (!(await database.isUsable())) return;
  await endRows(before);
  await findRows(before);
}

/** Rows of dictations that never came to their end. */
async function endRows(before: number): Promise<void> {
  const { repository } = voiceHistoryService;
  const rows = await repository.getByQuery([
    where("status", "=", null),
    where("title", "=", null),
    where("created_at", "<=", before),
  ]);
  for (const { id, audio_local_path: path } of rows) {
    const isThere = path !== null && (await FileSystemModule.exists(path));
    // The other app may be recording.
    if (isThere && (await FileSystemModule.stat(path)).modifiedAt > before) continue;
    const duration = isThere ? await recordingLength(path) : 0;
    if (duration <= SHORTEST_RECORDING) {
      await voiceHistoryService.deleteHistoryById(id);
    } else {
      await voiceHistoryService.updateHistoryById(id, { status: "error", duration });
      await audioCacheService.clearAudioClipFiles(path);
    }
  }
}

/** Recordings whose row was never written. */
async function findRows(before: number): Promise<void> {
  if (!(await FileSystemModule.exists(DEFAULT_AUDIO_CACHE_DIR))) return;
  const { repository } = voiceHistoryService;
  const rows = await repository.getByQuery(
    [where("audio_local_path", "!=", null)],
    ["audio_local_path"],
  );
  const known = new Set(
    rows.map(({ audio_local_path }) => audioCacheService.getAudioDirPath(audio_local_path)),
  );
  const { historyDurationSeconds } = await appSettingService.getAppSettings();
  const auth = (await readUserInfo())?.auth;
  const folders = await FileSystemModule.list(DEFAULT_AUDIO_CACHE_DIR);
  // The newest may be of a dictation that has begun since the rows were read.
  if (isUnderWay()) return;
  for (const folder of folders) {
    if (known.has(joinPath(folder.path)) || folder.modifiedAt > before) continue;
    // Nobody knows any more whose it is.
    if (auth?.login_time && auth.login_time > folder.modifiedAt) continue;
    const sound = await findSoundFile(joinPath(folder.path, "record_audio.ogg"));
    const duration = sound ? await recordingLength(sound.path) : 0;
    if (!sound || duration <= SHORTEST_RECORDING || historyDurationSeconds === 0) {
      await audioCacheService.clearAudioCache(folder.path);
      continue;
    }
    await repository.create({
      audio_id: uuidV4(),
      status: "error",
      duration,
      mode: VoiceSessionModeEnum.TRANSCRIPT,
      audio_local_path: sound.path,
      refined_text: "",
      user_id: auth?.user_id ?? "",
      app_version: TALVORAN_APP_VERSION,
      created_at: folder.modifiedAt,
      updated_at: folder.modifiedAt,
    });
    await audioCacheService.clearAudioClipFiles(sound.path);
  }
}
