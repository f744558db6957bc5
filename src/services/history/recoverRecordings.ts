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
import { historyRepository, readOwnersByFolder } from "./historyRepository";
import { getHistoryRetentionMs, KEEP_NOTHING } from "./retention";
import { where } from "./sqlite/query";
import type { VoiceHistoryModel } from "./VoiceHistoryModel";
import { voiceHistoryService } from "./voiceHistoryService";

/**
 * Delay before the keyboard recovers recordings, because the user has just opened it to type or
 * dictate.
 */
const RECOVERY_DELAY_MS = 5000;
/** How long a keyboard may continue writing to its audio files after it was hidden or killed. */
const AUDIO_WRITE_GRACE_PERIOD_MS = 1000;
let hasRecovered = false;

/** Recovers interrupted recordings once per keyboard process. */
export function useRecoverRecordingsOnce(): void {
  useEffect(() => {
    if (hasRecovered) return;
    return scheduleRecovery(RECOVERY_DELAY_MS, () => {
      hasRecovered = true;
    });
  }, []);
}

/**
 * Recovers interrupted recordings each time the main app comes to the foreground, because the user
 * may have opened it to look for a lost dictation.
 */
export function useRecoverRecordingsOnForeground(): void {
  const isClockTrusted = useIsClockTrusted();
  // biome-ignore lint/correctness/useExhaustiveDependencies: run again once the clock is trusted.
  useEffect(() => {
    let cancelRecovery = scheduleRecovery(AUDIO_WRITE_GRACE_PERIOD_MS);
    const subscription = AppState.addEventListener("change", (state) => {
      if (state !== "active") return;
      cancelRecovery();
      cancelRecovery = scheduleRecovery(AUDIO_WRITE_GRACE_PERIOD_MS);
    });
    return () => {
      cancelRecovery();
      subscription.remove();
    };
  }, [isClockTrusted]);
}

/**
 * Calls `recoverRecordings` every `delayMs` until no recording is in use. Returns a function that
 * cancels the remaining calls.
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
 * Adds recordings of interrupted dictations to the history, so that the user can retry them. For
 * example, the app may have been killed during a dictation. Deletes recordings that are too short,
 * too old or excluded from the history. Returns false if some recordings may still be in use.
 */
export async function recoverRecordings(): Promise<boolean> {
  if (!(await database.isUsable())) return true;
  const rows = await readInterruptedRows();
  const folders = await audioCacheService.listRecordings();
  // Check this after reading both lists, so that they can't contain a dictation that starts later.
  if (await isRecordingInUse()) return false;
  const areRowsFinalized = await finalizeInterruptedRows(rows);
  return (await processOrphanedRecordings(folders)) && areRowsFinalized;
}

/**
 * Returns the rows of interrupted dictations. Ignores rows from older app versions, because those
 * versions didn't distinguish interrupted dictations from silent ones.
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
  isRecent(modifiedAt, AUDIO_WRITE_GRACE_PERIOD_MS);

async function finalizeInterruptedRows(rows: VoiceHistoryModel[]): Promise<boolean> {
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
 * Processes recordings without a history row: either creates the row or deletes the recording.
 * Returns false if some recordings may still be in use.
 */
async function processOrphanedRecordings(folders: RecordingFolders): Promise<boolean> {
  let isDone = true;
  const ownerByFolder = await readOwnersByFolder();
  const settings = await appSettingService.getAppSettings();
  for (const folder of folders) {
    if (ownerByFolder.has(folder.path)) continue;
    if (isRecentlyModified(folder)) {
      isDone = false;
      continue;
    }
    const owner = await audioCacheService.readRecordingOwner(folder.path);
    const isExcluded =
      getHistoryRetentionMs(settings, owner) === KEEP_NOTHING ||
      (await audioCacheService.isExcludedFromHistory(folder.path));
    const isOld = Date.now() - folder.modifiedAt > TIME_UNITS.DAY;
    // Skip the recording if the clock isn't trusted, because it may only seem old.
    if (isOld && !isExcluded && !securityService.isClockTrusted()) continue;
    const audioFile = await findAudioFile(joinPath(folder.path, "record_audio.ogg"));
    const duration = audioFile ? await readRecordingDuration(audioFile.path) : 0;
    if (!audioFile || duration <= MIN_RECORDING_SECONDS || isOld || isExcluded) {
      await audioCacheService.clearAudioCache(folder.path);
      continue;
    }
    if (owner === null) continue;
    // Check again, because the other app (keyboard or main app) may have recovered this recording
    // in the meantime.
    if ((await readOwnersByFolder()).has(folder.path)) continue;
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
