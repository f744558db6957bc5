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
import { historyRows, readFolders } from "./historyRows";
import { KEEP_FOREVER, KEEP_NOTHING, readRetention } from "./retention";
import { among, type Query, sortBy, take, where } from "./sqlite/query";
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
const ROWS_AT_ONCE = 1000;

const MAX_AUDIO_BATCHES = 101;
const PAUSE_BETWEEN_AUDIO_BATCHES = 50;

type Owner = string | null;

/**
 * Rows and sounds of these people. The app may end in between, and the rows tell what is
 * still to go. Last go the sounds of those that have begun meanwhile.
 */
export async function removeHistoryOf(owners: readonly Owner[]): Promise<void> {
  await deleteTextCopies();
  await removeTypedWords();
  await removeSounds(owners, true);
  for (const owner of owners) {
    await historyRows.deleteByQuery([where("user_id", "=", owner)], []);
  }
  await removeSounds(owners, false);
}

/** Beginnings of typed words. A running keyboard has a copy, which it would store again. */
async function removeTypedWords(): Promise<void> {
  await withRetries(() => sharedStorageService.removeItem("keyboardSuggestInfo"));
  await darwinEventBusService.emit("onDeleteKeyboardSuggestInfo");
}

/** Of these people and of nobody. Those with a row may be left to it. */
async function removeSounds(owners: readonly Owner[], hasTheirRows: boolean): Promise<void> {
  const folders = await audioCacheService.listRecordings();
  // Asked before the rows are read: whatever has ended by then has its own.
  const isBusy = await isRecordingInUse();
  const known = await readFolders();
  const gone: string[] = [];
  for (const [index, { path }] of folders.entries()) {
    const isTheirs = known.has(path)
      ? hasTheirRows && owners.includes(known.get(path) ?? null)
      : [...owners, null].includes(await audioCacheService.readOwner(path));
    if (!isTheirs) continue;
    // The newest is being spoken, or can be sent again; it goes once that is over.
    if (isBusy && index === 0) await audioCacheService.excludeFromHistory(path);
    else gone.push(path);
  }
  await audioCacheService.clearAudioCaches(gone);
}

/**
 * What each person no longer wants to keep, also while they are signed out. The rows that
 * it answers hold only their ids and the path.
 */
export async function removeOutdated(): Promise<VoiceHistoryModel[]> {
  const settings = await appSettingService.getAppSettings();
  const choices = Object.entries(settings.historyDurationByUser ?? {});
  const others = choices.map(([userId]) => where("user_id", "!=", userId));
  const removed = await removeOlder(settings.historyDurationSeconds, others);
  for (const [userId, duration] of choices) {
    removed.push(...(await removeOlder(duration, [where("user_id", "=", userId)])));
  }
  // A dictation that has just begun needs what stands around it.
  if (removed.length > 0 && !(await isRecordingInUse())) await deleteTextCopies();
  return removed;
}

async function removeOlder(duration: number, query: Query<keyof VoiceHistoryValues>) {
  if (duration === KEEP_FOREVER) return [];
  if (duration === KEEP_NOTHING) return removeMany(query);
  // On a phone that has woken up in another year, everything would be too old.
  if (!securityService.isClockTrusted()) return [];
  return removeMany([...query, where("created_at", "<=", Date.now() - duration)]);
}

/**
 * What is too old for the list of who is signed in. They have just agreed to lose it, and
 * the list is all they go by: no other clock is asked.
 */
export async function removeUnlisted(): Promise<void> {
  const { userId, retention } = await readRetention();
  if (retention === KEEP_FOREVER) return;
  await deleteTextCopies();
  await removeMany([
    where("user_id", "=", userId),
    where("created_at", "<=", securityService.getTime() - retention),
  ]);
}

async function removeMany(query: Query<keyof VoiceHistoryValues>): Promise<VoiceHistoryModel[]> {
  const removed: VoiceHistoryModel[] = [];
  let rows: VoiceHistoryModel[];
  do {
    rows = await historyRows.getByQuery(
      [...query, take(ROWS_AT_ONCE)],
      ["audio_id", "audio_local_path"],
    );
    if (rows.length === 0) break;
    await audioCacheService.clearAudioCaches(rows.map((row) => row.audio_local_path));
    await historyRows.deleteByQuery([among(rows)], []);
    removed.push(...rows);
  } while (rows.length === ROWS_AT_ONCE);
  return removed;
}

/** The recordings of rows older than `age`, which stay without them; answers how many. */
export async function removeOldSounds(age: number, batchSize = 0): Promise<number> {
  if (!securityService.isClockTrusted()) return 0;
  const query = [
    where("created_at", "<=", Date.now() - age),
    where("audio_local_path", "!=", null),
    sortBy("created_at", "ASC"),
    ...(batchSize > 0 ? [take(batchSize)] : []),
  ];
  let cleared = 0;
  for (let batch = 0; batch < MAX_AUDIO_BATCHES; batch++) {
    const rows = await historyRows.getByQuery(query);
    const results = await Promise.allSettled(
      rows.map(async ({ id, audio_local_path }) => {
        await audioCacheService.clearAudioCache(audio_local_path);
        await historyRows.updateById(id, { audio_local_path: null });
      }),
    );
    cleared += results.filter(({ status }) => status === "fulfilled").length;
    if (rows.length === 0 || rows.length < batchSize) break;
    if (batchSize > 0) await promiseDelay(PAUSE_BETWEEN_AUDIO_BATCHES);
  }
  return cleared;
}

/** So many characters tell one text from others. */
const TELLING = 40;

const CURSOR = "$.text_insertion_point.cursor_state";
/** What was selected stays: it is what the dictation changes. */
const FORGET_AROUND = `
  UPDATE ${VoiceHistoryTable}
  SET audio_context = json_replace(audio_context,
    '${CURSOR}.text_before_cursor', '',
    '${CURSOR}.text_after_cursor', '',
    '${CURSOR}.full_field_content', json_extract(audio_context, '${CURSOR}.selected_text'))
  WHERE user_id IS ? AND json_valid(audio_context) AND instr(audio_context, ?) > 0`;

/** Other dictations keep what stood around them: the words of a deleted one go from there, too. */
export async function forgetAround({ user_id, refined_text }: VoiceHistoryModel): Promise<void> {
  const text = refined_text?.trim();
  if (!text) return;
  // As it is written in a record; of a long text, hosts may have told one end alone.
  const words = JSON.stringify(text).slice(1, -1);
  const ends = [...new Set([words.slice(0, TELLING), words.slice(-TELLING)])];
  // All rows in one go: a short word stands around thousands of others.
  await historyRows.db.write(...ends.map((end): SqlStatement => [FORGET_AROUND, [user_id, end]]));
}
