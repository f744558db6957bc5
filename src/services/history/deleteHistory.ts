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
 * What goes from the history: with a person, by its age, or as one row. The sound always
 * goes before its row: alone, it would be taken for a dictation that was cut off, and come
 * back. No events tell of many rows at once.
 */

/** There may be years of them, and a dictation that begins meanwhile must get its row. */
const DELETION_BATCH_SIZE = 1000;

const MAX_AUDIO_BATCHES = 101;
const AUDIO_BATCH_DELAY_MS = 50;

type UserId = string | null;

/**
 * Rows and sounds of these people. The app may end in between, and the rows tell what is
 * still to go. Last go the sounds of those that have begun meanwhile.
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

/** Beginnings of typed words. A running keyboard has a copy, which it would store again. */
async function deleteTypingSuggestions(): Promise<void> {
  await withRetries(() => sharedStorageService.removeItem("keyboardSuggestInfo"));
  await darwinEventBusService.emit("onDeleteKeyboardSuggestInfo");
}

/** Of these people and of nobody. Those with a row may be left to it. */
async function deleteRecordings(userIds: readonly UserId[], canHaveRow: boolean): Promise<void> {
  const folders = await audioCacheService.listRecordings();
  // Asked before the rows are read: whatever has ended by then has its own.
  const isLatestInUse = await isRecordingInUse();
  const ownerByFolder = await readOwnerByFolder();
  const foldersToDelete: string[] = [];
  for (const [index, { path }] of folders.entries()) {
    const isOwnedByUsers = ownerByFolder.has(path)
      ? canHaveRow && userIds.includes(ownerByFolder.get(path) ?? null)
      : [...userIds, null].includes(await audioCacheService.readOwner(path));
    if (!isOwnedByUsers) continue;
    // The newest is being spoken, or can be sent again; it goes once that is over.
    if (isLatestInUse && index === 0) await audioCacheService.excludeFromHistory(path);
    else foldersToDelete.push(path);
  }
  await audioCacheService.clearAudioCaches(foldersToDelete);
}

/**
 * What each person no longer wants to keep, also while they are signed out. The rows that
 * it answers hold only their ids and the path.
 */
export async function deleteExpiredHistory(): Promise<VoiceHistoryModel[]> {
  const settings = await appSettingService.getAppSettings();
  const retentionEntries = Object.entries(settings.historyDurationByUser ?? {});
  const otherUsersQuery = retentionEntries.map(([userId]) => where("user_id", "!=", userId));
  const deletedRows = await deleteExpiredRows(settings.historyDurationSeconds, otherUsersQuery);
  for (const [userId, retention] of retentionEntries) {
    deletedRows.push(...(await deleteExpiredRows(retention, [where("user_id", "=", userId)])));
  }
  // A dictation that has just begun needs what stands around it.
  if (deletedRows.length > 0 && !(await isRecordingInUse())) await deleteTextCopies();
  return deletedRows;
}

async function deleteExpiredRows(retention: number, query: Query<keyof VoiceHistoryValues>) {
  if (retention === KEEP_FOREVER) return [];
  if (retention === KEEP_NOTHING) return deleteMatchingRows(query);
  // On a phone that has woken up in another year, everything would be too old.
  if (!securityService.isClockTrusted()) return [];
  return deleteMatchingRows([...query, where("created_at", "<=", Date.now() - retention)]);
}

/**
 * What is too old for the list of who is signed in. They have just agreed to lose it, and
 * the list is all they go by: no other clock is asked.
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

/** The recordings of rows older than `minAgeMs`, which stay without them; answers how many. */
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

/** So many characters tell one text from others. */
const EXCERPT_LENGTH = 40;

const CURSOR_STATE_PATH = "$.text_insertion_point.cursor_state";
/** What was selected stays: it is what the dictation changes. */
const CLEAR_CONTEXT_SQL = `
  UPDATE ${VoiceHistoryTable}
  SET audio_context = json_replace(audio_context,
    '${CURSOR_STATE_PATH}.text_before_cursor', '',
    '${CURSOR_STATE_PATH}.text_after_cursor', '',
    '${CURSOR_STATE_PATH}.full_field_content', json_extract(audio_context, '${CURSOR_STATE_PATH}.selected_text'))
  WHERE user_id IS ? AND json_valid(audio_context) AND instr(audio_context, ?) > 0`;

/** Other dictations keep what stood around them: the words of a deleted one go from there, too. */
export async function deleteTextFromContexts({
  user_id,
  refined_text,
}: VoiceHistoryModel): Promise<void> {
  const text = refined_text?.trim();
  if (!text) return;
  // As it is written in a record; of a long text, hosts may have told one end alone.
  const escapedText = JSON.stringify(text).slice(1, -1);
  const excerpts = [
    ...new Set([escapedText.slice(0, EXCERPT_LENGTH), escapedText.slice(-EXCERPT_LENGTH)]),
  ];
  // All rows in one go: a short word stands around thousands of others.
  await historyRepository.db.write(
    ...excerpts.map((excerpt): SqlStatement => [CLEAR_CONTEXT_SQL, [user_id, excerpt]]),
  );
}
