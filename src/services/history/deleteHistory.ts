import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import type { SqlStatement } from "../../foundation/native/DatabaseModule";
import { appSettingService } from "../../foundation/settings/appSettingService";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { withRetries } from "../../foundation/tasks/withRetries";
import { securityService } from "../api/securityService";
import { audioCacheService } from "../audio/files/audioCacheService";
import { isRecordingInUse } from "../voice/isRecordingInUse";
import { deleteTextCopies } from "./deleteTextCopies";
import { historyRepository, readOwnerByFolder } from "./historyRepository";
import { KEEP_FOREVER, KEEP_NOTHING, readRetention } from "./retention";
import { type Query, sortBy, take, where, whereIdIn } from "./sqlite/query";
import {
  type VoiceHistoryModel,
  VoiceHistoryTable,
  type VoiceHistoryValues,
} from "./VoiceHistoryModel";

/*
 * Deletes history rows: all rows of a user, or those that have expired.
 *
 * A recording is always deleted before its row. If the app is killed in between, a recording
 * without a row would be recovered as an interrupted dictation.
 *
 * No "onDeleteHistory" events are emitted when many rows are deleted at once.
 */

/**
 * The maximum number of rows per deletion. The history can contain years of dictations, and a new
 * dictation must not have to wait for its row until all of them are deleted.
 */
const DELETION_BATCH_SIZE = 1000;

const MAX_AUDIO_BATCHES = 101;
const AUDIO_BATCH_DELAY_MS = 50;

type UserId = string | null;

/**
 * Deletes the history rows and recordings of these users. The rows are deleted after their
 * recordings, so that a repeated call can find the rest if the app is killed. The last step deletes
 * recordings that were added in the meantime.
 */
export async function deleteHistoryOfUsers(userIds: readonly UserId[]): Promise<void> {
  await deleteTextCopies();
  await deleteTypingSuggestions();
  await deleteRecordings(userIds, true);
  for (const userId of userIds) {
    await historyRepository.deleteByQuery([where("user_id", "=", userId)], []);
  }
  await deleteRecordings(userIds, false);
}

/**
 * Deletes the stored suggestions, which contain the beginnings of typed words. The event makes a
 * running keyboard clear its copy, too. Otherwise, the keyboard would store them again.
 */
async function deleteTypingSuggestions(): Promise<void> {
  await withRetries(() => sharedStorageService.removeItem("keyboardSuggestInfo"));
  await darwinEventBusService.emit("onDeleteKeyboardSuggestInfo");
}

/**
 * Deletes the recordings of these users, and recordings without a row whose owner is unknown. If
 * `canHaveRow` is false, it keeps all recordings that have a row.
 */
async function deleteRecordings(userIds: readonly UserId[], canHaveRow: boolean): Promise<void> {
  const folders = await audioCacheService.listRecordings();
  // Check this before reading the rows. If no recording is in use, all dictations so far have ended
  // and saved their rows.
  const isLatestInUse = await isRecordingInUse();
  const ownerByFolder = await readOwnerByFolder();
  const foldersToDelete: string[] = [];
  for (const [index, { path }] of folders.entries()) {
    const isOwnedByUsers = ownerByFolder.has(path)
      ? canHaveRow && userIds.includes(ownerByFolder.get(path) ?? null)
      : [...userIds, null].includes(await audioCacheService.readOwner(path));
    if (!isOwnedByUsers) continue;
    // The newest recording is still running, or the user can still send it again. It is deleted
    // when its dictation is over.
    if (isLatestInUse && index === 0) await audioCacheService.excludeFromHistory(path);
    else foldersToDelete.push(path);
  }
  await audioCacheService.clearAudioCaches(foldersToDelete);
}

/**
 * Deletes dictations that are older than their user wants to keep them, even if the user is signed
 * out. The returned rows contain only `id`, `audio_id` and `audio_local_path`.
 */
export async function deleteExpiredHistory(): Promise<VoiceHistoryModel[]> {
  const settings = await appSettingService.getAppSettings();
  const retentionEntries = Object.entries(settings.historyDurationByUser ?? {});
  const otherUsersQuery = retentionEntries.map(([userId]) => where("user_id", "!=", userId));
  const deletedRows = await deleteExpiredRows(settings.historyDurationSeconds, otherUsersQuery);
  for (const [userId, retention] of retentionEntries) {
    deletedRows.push(...(await deleteExpiredRows(retention, [where("user_id", "=", userId)])));
  }
  // This also deletes the stored text around the caret, which a dictation needs when it starts.
  if (deletedRows.length > 0 && !(await isRecordingInUse())) await deleteTextCopies();
  return deletedRows;
}

async function deleteExpiredRows(retention: number, query: Query<keyof VoiceHistoryValues>) {
  if (retention === KEEP_FOREVER) return [];
  if (retention === KEEP_NOTHING) return deleteMatchingRows(query);
  // If the device's clock were a year ahead, all rows would seem expired.
  if (!securityService.isClockTrusted()) return [];
  return deleteMatchingRows([...query, where("created_at", "<=", Date.now() - retention)]);
}

/**
 * Deletes the dictations that the signed-in user's history list no longer shows. Unlike
 * `deleteExpiredHistory`, it doesn't need a trusted clock, because the user has just confirmed the
 * deletion and expects it to match the list.
 */
export async function deleteExpiredHistoryOfCurrentUser(): Promise<void> {
  const { userId, retention } = await readRetention();
  if (retention === KEEP_FOREVER) return;
  await deleteTextCopies();
  await deleteMatchingRows([
    where("user_id", "=", userId),
    where("created_at", "<=", securityService.getTrustedTime() - retention),
  ]);
}

async function deleteMatchingRows(
  query: Query<keyof VoiceHistoryValues>,
): Promise<VoiceHistoryModel[]> {
  const deletedRows: VoiceHistoryModel[] = [];
  let rows: VoiceHistoryModel[];
  do {
    rows = await historyRepository.getByQuery(
      [...query, take(DELETION_BATCH_SIZE)],
      ["audio_id", "audio_local_path"],
    );
    if (rows.length === 0) break;
    await audioCacheService.clearAudioCaches(rows.map((row) => row.audio_local_path));
    await historyRepository.deleteByQuery([whereIdIn(rows)], []);
    deletedRows.push(...rows);
  } while (rows.length === DELETION_BATCH_SIZE);
  return deletedRows;
}

/**
 * Deletes recordings that are older than `minAgeMs`, but keeps their rows. Returns their number.
 */
export async function deleteOldRecordings(minAgeMs: number, batchSize = 0): Promise<number> {
  if (!securityService.isClockTrusted()) return 0;
  const query = [
    where("created_at", "<=", Date.now() - minAgeMs),
    where("audio_local_path", "!=", null),
    sortBy("created_at", "ASC"),
    ...(batchSize > 0 ? [take(batchSize)] : []),
  ];
  let deletedCount = 0;
  for (let batchIndex = 0; batchIndex < MAX_AUDIO_BATCHES; batchIndex++) {
    const rows = await historyRepository.getByQuery(query);
    const results = await Promise.allSettled(
      rows.map(async ({ id, audio_local_path }) => {
        await audioCacheService.clearAudioCache(audio_local_path);
        await historyRepository.updateById(id, { audio_local_path: null });
      }),
    );
    deletedCount += results.filter(({ status }) => status === "fulfilled").length;
    if (rows.length === 0 || rows.length < batchSize) break;
    if (batchSize > 0) await promiseDelay(AUDIO_BATCH_DELAY_MS);
  }
  return deletedCount;
}

/** This many characters are enough to find a deleted text in the contexts of other dictations. */
const EXCERPT_LENGTH = 40;

const CURSOR_STATE_PATH = "$.text_insertion_point.cursor_state";
/**
 * Deletes the text around the caret. The selected text stays, because the dictation is an
 * instruction to change it.
 */
const CLEAR_CONTEXT_SQL = `
  UPDATE ${VoiceHistoryTable}
  SET audio_context = json_replace(audio_context,
    '${CURSOR_STATE_PATH}.text_before_cursor', '',
    '${CURSOR_STATE_PATH}.text_after_cursor', '',
    '${CURSOR_STATE_PATH}.full_field_content', json_extract(audio_context, '${CURSOR_STATE_PATH}.selected_text'))
  WHERE user_id IS ? AND json_valid(audio_context) AND instr(audio_context, ?) > 0`;

/**
 * Clears the stored text around the caret in the user's other rows if it contains the text of a
 * deleted dictation.
 */
export async function deleteTextFromContexts({
  user_id,
  refined_text,
}: VoiceHistoryModel): Promise<void> {
  const text = refined_text?.trim();
  if (!text) return;
  // Contexts are stored as JSON, so search for the escaped text. Search for both ends of a long
  // text, because the host app may have reported only one of them.
  const escapedText = JSON.stringify(text).slice(1, -1);
  const excerpts = [
    ...new Set([escapedText.slice(0, EXCERPT_LENGTH), escapedText.slice(-EXCERPT_LENGTH)]),
  ];
  // Update all rows with one statement per excerpt, because thousands of contexts may contain a
  // short text.
  await historyRepository.db.write(
    ...excerpts.map((excerpt): SqlStatement => [CLEAR_CONTEXT_SQL, [user_id, excerpt]]),
  );
}
