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
import { findAudioFile } from "../audio/files/findAudioFile";
import { MIN_RECORDING_SECONDS, readRecordingDuration } from "../audio/files/readRecordingDuration";
import { isRecordingInUse } from "../voice/isRecordingInUse";
import { database } from "./database";
import { historyRepository, readOwnerByFolder } from "./historyRepository";
import { getRetention, KEEP_NOTHING } from "./retention";
import { where } from "./sqlite/query";
import type { VoiceHistoryModel } from "./VoiceHistoryModel";
import { voiceHistoryService } from "./voiceHistoryService";

/** Delays the recovery in the keyboard, because the user has just opened it to type or dictate. */
const RECOVERY_DELAY_MS = 5000;
/** How long a keyboard that was just hidden or killed may still write to its files. */
const QUIET_PERIOD_MS = 1000;
let hasRecovered = false;

/** Recovers interrupted recordings once after each start of the keyboard's process. */
export function useRecoverRecordings(): void {
  useEffect(() => {
    if (hasRecovered) return;
    return scheduleRecovery(RECOVERY_DELAY_MS, () => {
      hasRecovered = true;
    });
  }, []);
}

/**
 * Recovers interrupted recordings each time the main app comes to the foreground, because the user
 * may be looking for the last dictation.
 */
export function useRecoverOnForeground(): void {
  const isClockTrusted = useIsClockTrusted();
  // biome-ignore lint/correctness/useExhaustiveDependencies: run again once the clock is trusted.
  useEffect(() => {
    let cancelRecovery = scheduleRecovery(QUIET_PERIOD_MS);
    const subscription = AppState.addEventListener("change", (state) => {
      if (state !== "active") return;
      cancelRecovery();
      cancelRecovery = scheduleRecovery(QUIET_PERIOD_MS);
    });
    return () => {
      cancelRecovery();
      subscription.remove();
    };
  }, [isClockTrusted]);
}

/**
 * Calls `recoverRecordings` until no recording is in use any more. Returns a function that cancels
 * this.
 */
function scheduleRecovery(delayMs: number, onDone = () => {}): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isActive = true;
  const startTimer = () => {
    timer = setTimeout(() => fireAndForget(tryToRecover()), delayMs);
  };
  const tryToRecover = async () => {
    if (await recoverRecordings()) onDone();
    else if (isActive) startTimer();
  };
  startTimer();
  return () => {
    isActive = false;
    clearTimeout(timer);
  };
}

type RecordingFolders = Awaited<ReturnType<typeof audioCacheService.listRecordings>>;

/**
 * Recovers recordings whose dictation was interrupted, for example because the app was killed. Each
 * of them gets a history row, from which the user can send it again. Recordings that are too short,
 * too old or must not be kept are deleted. Returns false if some recordings may still be in use.
 */
export async function recoverRecordings(): Promise<boolean> {
  if (!(await database.isUsable())) return true;
  const rows = await readInterruptedRows();
  const folders = await audioCacheService.listRecordings();
  // Check this after reading both lists. A dictation that starts later is in neither of them.
  if (await isRecordingInUse()) return false;
  const areRowsClosed = await closeInterruptedRows(rows);
  return (await reconcileRecordings(folders)) && areRowsClosed;
}

/**
 * Returns the rows of dictations that have never ended. Rows of older app versions are left out: in
 * these versions, the rows of silent dictations looked the same.
 */
const readInterruptedRows = () =>
  historyRepository.getByQuery(
    [
      where("status", "=", null),
      where("title", "=", null),
      where("app_version", "=", TALVORAN_APP_VERSION),
    ],
    ["audio_local_path"],
  );

const isRecentlyModified = ({ modifiedAt }: { modifiedAt: number }) =>
  isRecent(modifiedAt, QUIET_PERIOD_MS);

async function closeInterruptedRows(rows: VoiceHistoryModel[]): Promise<boolean> {
  let isDone = true;
  for (const { id, audio_local_path: path } of rows) {
    const hasAudioFile = path !== null && (await FileSystemModule.exists(path));
    if (hasAudioFile && isRecentlyModified(await FileSystemModule.stat(path))) {
      isDone = false;
      continue;
    }
    const duration = hasAudioFile ? await readRecordingDuration(path) : 0;
    if (duration <= MIN_RECORDING_SECONDS) {
      await voiceHistoryService.deleteHistoryById(id);
    } else {
      await voiceHistoryService.updateHistoryById(id, { status: "error", duration });
      await audioCacheService.clearAudioClipFiles(path);
    }
  }
  return isDone;
}

/**
 * Creates the missing history rows of recordings, or deletes the recordings. Returns false if some
 * of them may still be in use.
 */
async function reconcileRecordings(folders: RecordingFolders): Promise<boolean> {
  let isDone = true;
  const ownerByFolder = await readOwnerByFolder();
  const settings = await appSettingService.getAppSettings();
  for (const folder of folders) {
    if (ownerByFolder.has(folder.path)) continue;
    if (isRecentlyModified(folder)) {
      isDone = false;
      continue;
    }
    const owner = await audioCacheService.readOwner(folder.path);
    const isExcluded =
      getRetention(settings, owner) === KEEP_NOTHING ||
      (await audioCacheService.isExcludedFromHistory(folder.path));
    const isOld = Date.now() - folder.modifiedAt > TIME_UNITS.DAY;
    // If the clock is wrong, the recording may only seem old.
    if (isOld && !isExcluded && !securityService.isClockTrusted()) continue;
    const audioFile = await findAudioFile(joinPath(folder.path, "record_audio.ogg"));
    const duration = audioFile ? await readRecordingDuration(audioFile.path) : 0;
    if (!audioFile || duration <= MIN_RECORDING_SECONDS || isOld || isExcluded) {
      await audioCacheService.clearAudioCache(folder.path);
      continue;
    }
    if (owner === null) continue;
    // The other app may have recovered this recording in the meantime.
    if ((await readOwnerByFolder()).has(folder.path)) continue;
    const row = await historyRepository.create({
      audio_id: uuidV4(),
      status: "error",
      duration,
      mode: VoiceSessionModeEnum.TRANSCRIPT,
      audio_local_path: audioFile.path,
      refined_text: "",
      user_id: owner,
      app_version: TALVORAN_APP_VERSION,
      created_at: folder.modifiedAt,
      updated_at: folder.modifiedAt,
    });
    voiceHistoryService.emit("onCreateHistory", row);
    await audioCacheService.clearAudioClipFiles(audioFile.path);
  }
  return isDone;
}
