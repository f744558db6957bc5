import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import type { SqlStatement } from "../../foundation/native/DatabaseModule";
import { appSettingService } from "../../foundation/settings/appSettingService";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { withRetries } from "../../foundation/tasks/withRetries";
import { securityService } from "../api/securityService";
import { audioCacheService } from "../audio/files/audioCacheService";
import { isRecordingInUse } from "../voice/isRecordingInUse";
import { deleteDictatedTextCopies } from "./deleteDictatedTextCopies";
import { historyRepository, readOwnersByFolder } from "./historyRepository";
import { KEEP_FOREVER, KEEP_NOTHING, readHistoryRetention } from "./retention";
import { type Query, sortBy, take, where, whereIdIn } from "./sqlite/query";
import {
  type VoiceHistoryModel,
  VoiceHistoryTable,
  type VoiceHistoryValues,
} from "./VoiceHistoryModel";

/*
 * Functions that delete history rows, recordings and copies of transcripts.
 *
 * Always delete a recording's files before its row. If the row were deleted first and the app were
 * then killed, `recoverRecordings` would add the recording to the history again.
 *
 * Bulk deletions don't emit "onDeleteHistory" events.
 */

/**
 * How many rows to delete at once. Deleting years of dictations in one step would block the
 * database, and a new dictation would have to wait to save its row.
 */
const DELETION_BATCH_SIZE = 1000;

const MAX_AUDIO_DELETION_BATCHES = 101;
const AUDIO_DELETION_BATCH_DELAY_MS = 50;

type UserId = string | null;

/**
 * Deletes the history rows and recordings of these users. Recordings are deleted before their rows,
 * so that another call can finish the job if the app is killed. The last step deletes recordings
 * that were added in the meantime.
 */
export async function deleteHistoryOfUsers(userIds: readonly UserId[]): Promise<void> {
  await deleteDictatedTextCopies();
  await deleteTypingSuggestions();
  await deleteRecordings(userIds, true);
  for (const userId of userIds) {
    await historyRepository.deleteByQuery([where("user_id", "=", userId)], []);
  }
  await deleteRecordings(userIds, false);
}

/**
 * Deletes the stored typing suggestions, because they contain the beginnings of typed words. Also
 * makes the keyboard clear its in-memory copy, so that it doesn't store them again.
 */
async function deleteTypingSuggestions(): Promise<void> {
  await withRetries(() => sharedStorageService.removeItem("keyboardSuggestInfo"));
  await darwinEventBusService.emit("onDeleteKeyboardSuggestInfo");
}

/**
 * Deletes the recordings of these users. Recordings without a history row are also deleted if their
 * owner is unknown. If `canHaveRow` is false, only recordings without a row are deleted.
 */
async function deleteRecordings(userIds: readonly UserId[], canHaveRow: boolean): Promise<void> {
  const folders = await audioCacheService.listRecordings();
  // Check this before reading the rows. If no recording is in use, all previous dictations have
  // already saved their rows.
  const isLatestInUse = await isRecordingInUse();
  const ownerByFolder = await readOwnersByFolder();
  const foldersToDelete: string[] = [];
  for (const [index, { path }] of folders.entries()) {
    const isOwnedByUsers = ownerByFolder.has(path)
      ? canHaveRow && userIds.includes(ownerByFolder.get(path) ?? null)
      : [...userIds, null].includes(await audioCacheService.readRecordingOwner(path));
    if (!isOwnedByUsers) continue;
    // The newest recording is still needed, because its dictation is in progress or can be retried.
    // Mark the recording, so that it is deleted when the dictation ends.
    if (isLatestInUse && index === 0) await audioCacheService.excludeFromHistory(path);
    else foldersToDelete.push(path);
  }
  await audioCacheService.clearAudioCaches(foldersToDelete);
}

/**
 * Deletes the expired dictations of all users, according to each user's retention setting. The
 * returned rows contain only `id`, `audio_id` and `audio_local_path`.
 */
export async function deleteExpiredHistory(): Promise<VoiceHistoryModel[]> {
  const settings = await appSettingService.getAppSettings();
  const retentionEntries = Object.entries(settings.historyDurationByUser ?? {});
  const otherUsersQuery = retentionEntries.map(([userId]) => where("user_id", "!=", userId));
  const deletedRows = await deleteExpiredRows(settings.historyDurationSeconds, otherUsersQuery);
  for (const [userId, retention] of retentionEntries) {
    deletedRows.push(...(await deleteExpiredRows(retention, [where("user_id", "=", userId)])));
  }
  // Skip this while a recording is in use. It would also delete the stored text around the caret,
  // and a dictation needs this text when it starts.
  if (deletedRows.length > 0 && !(await isRecordingInUse())) await deleteDictatedTextCopies();
  return deletedRows;
}

async function deleteExpiredRows(retention: number, query: Query<keyof VoiceHistoryValues>) {
  if (retention === KEEP_FOREVER) return [];
  if (retention === KEEP_NOTHING) return deleteMatchingRows(query);
  // Don't rely on an untrusted clock. If it were a year ahead, all rows would seem expired.
  if (!securityService.isClockTrusted()) return [];
  return deleteMatchingRows([...query, where("created_at", "<=", Date.now() - retention)]);
}

/**
 * Deletes the signed-in user's expired dictations. Unlike `deleteExpiredHistory`, this works even
 * if the device's clock isn't trusted, because the user has just confirmed the deletion.
 */
export async function deleteExpiredHistoryOfCurrentUser(): Promise<void> {
  const { userId, retention } = await readHistoryRetention();
  if (retention === KEEP_FOREVER) return;
  await deleteDictatedTextCopies();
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
 * Deletes recordings that are older than `minAgeMs`, but keeps their history rows. Returns the
 * number of deleted recordings.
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
  for (let batchIndex = 0; batchIndex < MAX_AUDIO_DELETION_BATCHES; batchIndex++) {
    const rows = await historyRepository.getByQuery(query);
    const results = await Promise.allSettled(
      rows.map(async ({ id, audio_local_path }) => {
        await audioCacheService.clearAudioCache(audio_local_path);
        await historyRepository.updateById(id, { audio_local_path: null });
      }),
    );
    deletedCount += results.filter(({ status }) => status === "fulfilled").length;
    if (rows.length === 0 || rows.length < batchSize) break;
    if (batchSize > 0) await promiseDelay(AUDIO_DELETION_BATCH_DELAY_MS);
  }
  return deletedCount;
}

/**
 * How many characters of a deleted transcript to search for in the text stored with other
 * dictations.
 */
const TRANSCRIPT_EXCERPT_LENGTH = 40;

const CURSOR_STATE_JSON_PATH = "$.text_insertion_point.cursor_state";
/**
 * Clears the stored text before and after the caret. Keeps the selected text, because it is the
 * text that a rewrite has to change.
 */
const CLEAR_CONTEXT_SQL = `
  UPDATE ${VoiceHistoryTable}
  SET audio_context = json_replace(audio_context,
    '${CURSOR_STATE_JSON_PATH}.text_before_cursor', '',
    '${CURSOR_STATE_JSON_PATH}.text_after_cursor', '',
    '${CURSOR_STATE_JSON_PATH}.full_field_content', json_extract(audio_context, '${CURSOR_STATE_JSON_PATH}.selected_text'))
  WHERE user_id IS ? AND json_valid(audio_context) AND instr(audio_context, ?) > 0`;

/**
 * Removes a deleted transcript from the user's other history rows. Each row also stores the text
 * that was around the caret, and this text may contain earlier dictations.
 */
export async function deleteTranscriptFromOtherRows({
  user_id,
  refined_text,
}: VoiceHistoryModel): Promise<void> {
  const text = refined_text?.trim();
  if (!text) return;
  // The text around the caret is stored as JSON, so search for the escaped transcript. Search for
  // the beginning and the end of a long transcript, because the host app may have reported only one
  // of them.
  const escapedText = JSON.stringify(text).slice(1, -1);
  // Don't split an emoji, because SQLite can't find half of it.
  const characters = [...escapedText];
  const excerpts = new Set([
    characters.slice(0, TRANSCRIPT_EXCERPT_LENGTH).join(""),
    characters.slice(-TRANSCRIPT_EXCERPT_LENGTH).join(""),
  ]);
  // Use one statement per excerpt instead of one per row, because a short transcript may occur in
  // thousands of rows.
  await historyRepository.db.write(
    ...Array.from(excerpts, (excerpt): SqlStatement => [CLEAR_CONTEXT_SQL, [user_id, excerpt]]),
  );
}
