import { useEffect } from "react";
import { AppState } from "react-native";
import { TALVORAN_APP_VERSION, TIME_UNITS } from "../../foundation/configConstants";
import { joinPath } from "../../foundation/files/paths";
import { FileSystemModule } from "../../foundation/native/FileSystemModule";
import { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { appSettingService } from "../../foundation/settings/appSettingService";
import { runBeside } from "../../foundation/tasks/runBeside";
import { uuidV4 } from "../../foundation/uuid";
import { securityService } from "../api/securityService";
import { audioCacheService } from "../audio/files/audioCacheService";
import { findSoundFile } from "../audio/files/findSoundFile";
import { recordingLength, SHORTEST_RECORDING } from "../audio/files/recordingLength";
import { readUserInfo } from "../person/userInfo";
import { isUnderWay } from "../voice/dictation";
import { isDictating } from "../voice/isDictating";
import { database } from "./database";
import { KEEP_NOTHING, keptFor } from "./retention";
import { where } from "./sqlite/query";
import type { VoiceHistoryModel } from "./VoiceHistoryModel";
import { voiceHistoryService } from "./voiceHistoryService";

/** When this runtime began. */
const START = Date.now();
/** The user comes first, who has just called the keyboard up. */
const PATIENCE = 5000;
/** So long a keyboard that has just been hidden may take to end its dictation. */
const HIDING = 1000;
let hasRun = false;

/** Puts in order, once for each runtime of the keyboard, what one that was killed has left behind. */
export function useRecoverRecordings(): void {
  useEffect(() => {
    if (hasRun) return;
    const timer = setInterval(() => {
      if (isUnderWay()) return;
      clearInterval(timer);
      hasRun = true;
      runBeside(recoverRecordings(START));
    }, PATIENCE);
    return () => clearInterval(timer);
  }, []);
}

/** The same in the main app, each time that somebody may look for their last dictation. */
export function useRecoverAtFront(): void {
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    const recover = () => {
      clearTimeout(timer);
      const since = Date.now();
      timer = setTimeout(() => runBeside(recoverRecordings(since)), HIDING);
    };
    recover();
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") recover();
    });
    return () => {
      clearTimeout(timer);
      subscription.remove();
    };
  }, []);
}

type Recordings = Awaited<ReturnType<typeof audioCacheService.listRecordings>>;

/**
 * Every recording ends up with a row that can be sent again, or goes. What has
 * changed since that time may still be in use.
 */
export async function recoverRecordings(since: number): Promise<void> {
  if (!(await database.isUsable())) return;
  const rows = await readCutOff();
  const folders = await audioCacheService.listRecordings();
  // Asked after that: what begins from now on is in neither list.
  if (await isDictating()) return;
  await endRows(rows, since);
  await findRows(folders, since);
}

/**
 * Rows of dictations that never came to their end. Older versions have left such
 * rows of silent ones too, and nothing tells these from the others.
 */
const readCutOff = () =>
  voiceHistoryService.repository.getByQuery(
    [
      where("status", "=", null),
      where("title", "=", null),
      where("app_version", "=", TALVORAN_APP_VERSION),
    ],
    ["audio_local_path"],
  );

/** What seems to come from the future was written before the clock was set back. */
const isInUse = ({ modifiedAt }: { modifiedAt: number }, since: number) =>
  modifiedAt > since && modifiedAt <= Date.now();

async function endRows(rows: VoiceHistoryModel[], since: number): Promise<void> {
  for (const { id, audio_local_path: path } of rows) {
    const isThere = path !== null && (await FileSystemModule.exists(path));
    if (isThere && isInUse(await FileSystemModule.stat(path), since)) continue;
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
async function findRows(folders: Recordings, since: number): Promise<void> {
  const known = await voiceHistoryService.foldersWithRow();
  const settings = await appSettingService.getAppSettings();
  const auth = (await readUserInfo())?.auth;
  const isKept = keptFor(settings, auth?.user_id) !== KEEP_NOTHING;
  for (const folder of folders) {
    if (known.has(folder.path) || isInUse(folder, since)) continue;
    const isUnkept = !isKept || (await audioCacheService.isUnkept(folder.path));
    const isOld = Date.now() - folder.modifiedAt > TIME_UNITS.DAY;
    // By a wrong clock everything may be old.
    if (isOld && !isUnkept && !securityService.isDateRight()) continue;
    const sound = await findSoundFile(joinPath(folder.path, "record_audio.ogg"));
    const duration = sound ? await recordingLength(sound.path) : 0;
    if (!sound || duration <= SHORTEST_RECORDING || isOld || isUnkept) {
      await audioCacheService.clearAudioCache(folder.path);
      continue;
    }
    // Nobody knows any more whose it is.
    if (!auth || (auth.login_time ?? 0) > folder.modifiedAt) continue;
    // The other app may be at it too.
    if ((await voiceHistoryService.foldersWithRow()).has(folder.path)) continue;
    const row = await voiceHistoryService.repository.create({
      audio_id: uuidV4(),
      status: "error",
      duration,
      mode: VoiceSessionModeEnum.TRANSCRIPT,
      audio_local_path: sound.path,
      refined_text: "",
      user_id: auth.user_id,
      app_version: TALVORAN_APP_VERSION,
      created_at: folder.modifiedAt,
      updated_at: folder.modifiedAt,
    });
    voiceHistoryService.emit("onCreateHistory", row);
    await audioCacheService.clearAudioClipFiles(sound.path);
  }
}
