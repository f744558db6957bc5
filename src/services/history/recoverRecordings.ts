import { useEffect } from "react";
import { AppState } from "react-native";
import { TALVORAN_APP_VERSION, TIME_UNITS } from "../../foundation/configConstants";
import { joinPath } from "../../foundation/files/paths";
import { isRecent } from "../../foundation/isRecent";
import { FileSystemModule } from "../../foundation/native/FileSystemModule";
import { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { appSettingService } from "../../foundation/settings/appSettingService";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { uuidV4 } from "../../foundation/uuid";
import { securityService, useIsClockTrusted } from "../api/securityService";
import { audioCacheService } from "../audio/files/audioCacheService";
import { findSoundFile } from "../audio/files/findSoundFile";
import { recordingLength, SHORTEST_RECORDING } from "../audio/files/recordingLength";
import { isRecordingInUse } from "../voice/isRecordingInUse";
import { database } from "./database";
import { historyRows, readFolders } from "./historyRows";
import { getRetention, KEEP_NOTHING } from "./retention";
import { where } from "./sqlite/query";
import type { VoiceHistoryModel } from "./VoiceHistoryModel";
import { voiceHistoryService } from "./voiceHistoryService";

/** The user comes first, who has just called the keyboard up. */
const PATIENCE = 5000;
/** So long a keyboard that has just been hidden or killed may still write. */
const QUIET = 1000;
let hasRun = false;

/** Puts in order, once for each runtime of the keyboard, what one that was killed has left behind. */
export function useRecoverRecordings(): void {
  useEffect(() => {
    if (hasRun) return;
    return recoverAfter(PATIENCE, () => {
      hasRun = true;
    });
  }, []);
}

/** The same in the main app, each time that somebody may look for their last dictation. */
export function useRecoverOnForeground(): void {
  const isDateRight = useIsClockTrusted();
  // biome-ignore lint/correctness/useExhaustiveDependencies: old sounds go once that is known.
  useEffect(() => {
    let stop = recoverAfter(QUIET);
    const subscription = AppState.addEventListener("change", (state) => {
      if (state !== "active") return;
      stop();
      stop = recoverAfter(QUIET);
    });
    return () => {
      stop();
      subscription.remove();
    };
  }, [isDateRight]);
}

/** Again and again, until nothing is in use any more. */
function recoverAfter(pause: number, onDone = () => {}): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isWanted = true;
  const wait = () => {
    timer = setTimeout(() => fireAndForget(recover()), pause);
  };
  const recover = async () => {
    if (await recoverRecordings()) onDone();
    else if (isWanted) wait();
  };
  wait();
  return () => {
    isWanted = false;
    clearTimeout(timer);
  };
}

type Recordings = Awaited<ReturnType<typeof audioCacheService.listRecordings>>;

/**
 * Every recording ends up with a row that can be sent again, or goes. False when
 * some may still be in use.
 */
export async function recoverRecordings(): Promise<boolean> {
  if (!(await database.isUsable())) return true;
  const rows = await readCutOff();
  const folders = await audioCacheService.listRecordings();
  // Asked after that: what begins from now on is in neither list.
  if (await isRecordingInUse()) return false;
  const areEnded = await closeInterruptedRows(rows);
  return (await reconcileRecordings(folders)) && areEnded;
}

/**
 * Rows of dictations that never came to their end. Older versions have left such
 * rows of silent ones too, and nothing tells these from the others.
 */
const readCutOff = () =>
  historyRows.getByQuery(
    [
      where("status", "=", null),
      where("title", "=", null),
      where("app_version", "=", TALVORAN_APP_VERSION),
    ],
    ["audio_local_path"],
  );

const isInUse = ({ modifiedAt }: { modifiedAt: number }) => isRecent(modifiedAt, QUIET);

async function closeInterruptedRows(rows: VoiceHistoryModel[]): Promise<boolean> {
  let isDone = true;
  for (const { id, audio_local_path: path } of rows) {
    const isThere = path !== null && (await FileSystemModule.exists(path));
    if (isThere && isInUse(await FileSystemModule.stat(path))) {
      isDone = false;
      continue;
    }
    const duration = isThere ? await recordingLength(path) : 0;
    if (duration <= SHORTEST_RECORDING) {
      await voiceHistoryService.deleteHistoryById(id);
    } else {
      await voiceHistoryService.updateHistoryById(id, { status: "error", duration });
      await audioCacheService.clearAudioClipFiles(path);
    }
  }
  return isDone;
}

/** Recordings whose row was never written. */
async function reconcileRecordings(folders: Recordings): Promise<boolean> {
  let isDone = true;
  const known = await readFolders();
  const settings = await appSettingService.getAppSettings();
  for (const folder of folders) {
    if (known.has(folder.path)) continue;
    if (isInUse(folder)) {
      isDone = false;
      continue;
    }
    const owner = await audioCacheService.readOwner(folder.path);
    const isUnkept =
      getRetention(settings, owner) === KEEP_NOTHING ||
      (await audioCacheService.isExcludedFromHistory(folder.path));
    const isOld = Date.now() - folder.modifiedAt > TIME_UNITS.DAY;
    // By a wrong clock everything may be old.
    if (isOld && !isUnkept && !securityService.isClockTrusted()) continue;
    const sound = await findSoundFile(joinPath(folder.path, "record_audio.ogg"));
    const duration = sound ? await recordingLength(sound.path) : 0;
    if (!sound || duration <= SHORTEST_RECORDING || isOld || isUnkept) {
      await audioCacheService.clearAudioCache(folder.path);
      continue;
    }
    if (owner === null) continue;
    // The other app may be at it too.
    if ((await readFolders()).has(folder.path)) continue;
    const row = await historyRows.create({
      audio_id: uuidV4(),
      status: "error",
      duration,
      mode: VoiceSessionModeEnum.TRANSCRIPT,
      audio_local_path: sound.path,
      refined_text: "",
      user_id: owner,
      app_version: TALVORAN_APP_VERSION,
      created_at: folder.modifiedAt,
      updated_at: folder.modifiedAt,
    });
    voiceHistoryService.emit("onCreateHistory", row);
    await audioCacheService.clearAudioClipFiles(sound.path);
  }
  return isDone;
}
