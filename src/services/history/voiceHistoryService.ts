import { DEFAULT_MICROPHONE_ID, DEFAULT_MICROPHONE_NAME } from "../../foundation/appConstants";
import { TALVORAN_APP_VERSION } from "../../foundation/configConstants";
import { EventEmitter } from "../../foundation/EventEmitter";
import { reportFailure } from "../../foundation/errorReporting";
import type { SqlStatement } from "../../foundation/native/DatabaseModule";
import type { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { appSettingService } from "../../foundation/settings/appSettingService";
import { promiseDelay } from "../../foundation/tasks/promiseDelay";
import { uuidV4 } from "../../foundation/uuid";
import { securityService } from "../api/securityService";
import { audioCacheService } from "../audio/files/audioCacheService";
import { readUserInfo } from "../person/userInfo";
import { isDictating } from "../voice/isDictating";
import type { StartAudioMessage } from "../voice/startAudioMessage";
import { database } from "./database";
import { removeCopies } from "./removeCopies";
import { KEEP_FOREVER, KEEP_NOTHING, keptFor } from "./retention";
import {
  BaseRepository,
  type PaginationOptions,
  type PaginationResult,
} from "./sqlite/BaseRepository";
import { among, type Query, sortBy, take, where } from "./sqlite/query";
import {
  VoiceHistoryModel,
  VoiceHistoryTable,
  type VoiceHistoryValues,
  type VoiceModeMeta,
} from "./VoiceHistoryModel";

/** There may be years of them, and a dictation that begins meanwhile must get its row. */
const ROWS_AT_ONCE = 1000;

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

const MAX_AUDIO_BATCHES = 101;
const PAUSE_BETWEEN_AUDIO_BATCHES = 50;

/** The dictations of one day. */
export interface VoiceHistorySection {
  /** As in "Wed Jan 07 2026". */
  dateString: string;
  timestamp: number;
  data: VoiceHistoryModel[];
}

type Key = "id" | "audio_id";

interface VoiceHistoryEvents {
  onCreateHistory: [row: VoiceHistoryModel];
  onUpdateHistory: [row: VoiceHistoryModel];
  onDeleteHistory: [row: VoiceHistoryModel];
}

/**
 * The way to the history of dictations. Both apps write to the same rows, and
 * only the app that made a change tells of it.
 */
export class VoiceHistoryService extends EventEmitter<VoiceHistoryEvents> {
  readonly repository = new BaseRepository(database, VoiceHistoryModel);
  /**
   * The latest recording of this app. While no history is kept, or its file cannot be
   * written, this is the only place of that row: a dictation still ends and can be sent again.
   */
  lastHistory: VoiceHistoryModel | null = null;
  /** The file was locked, or the disk full, and did not take all of it. */
  #isLastAhead = false;
  /** By audio id. What concerns a recording waits until its row is there. */
  readonly #adding = new Map<string, Promise<unknown>>();

  /** Keeps the order of the rows; a day stands where its first row stands. */
  groupHistorySections(rows: VoiceHistoryModel[]): VoiceHistorySection[] {
    const sections = new Map<string, VoiceHistorySection>();
    let section: VoiceHistorySection | undefined;
    let start = 0;
    let end = 0;
    for (const row of rows) {
      const timestamp = Number(row.raw.created_at) || Date.now();
      // Most rows are of the same day as the one before: to write a date takes longer than all else.
      if (!section || timestamp < start || timestamp >= end) {
        const day = new Date(timestamp);
        const dateString = day.toDateString();
        start = day.setHours(0, 0, 0, 0);
        end = day.setDate(day.getDate() + 1);
        section = sections.get(dateString) ?? { dateString, timestamp, data: [] };
        sections.set(dateString, section);
      }
      section.data.push(row);
    }
    return [...sections.values()];
  }

  /** Of the user who is signed in: what has an end and is not too old. */
  async getPaginationHistories(
    options: Omit<PaginationOptions<keyof VoiceHistoryValues>, "query">,
  ): Promise<PaginationResult<VoiceHistoryModel>> {
    const [{ userId, retention }, isUsable] = await Promise.all([
      readChoice(),
      database.isUsable(),
    ]);
    if (retention === KEEP_NOTHING || !isUsable) {
      return { data: [], totalCount: 0, totalPage: 0, page: 1, pageSize: options.pageSize };
    }
    const query = [
      where("status", "!=", null),
      where("user_id", "=", userId),
      ...(retention === KEEP_FOREVER
        ? []
        : [where("created_at", ">", securityService.getTime() - retention)]),
    ];
    return this.repository.getPagination({ ...options, query });
  }

  async getHistoryById(id: string): Promise<VoiceHistoryModel | null> {
    const row = await this.repository.getById(id);
    return row ? this.#renewLast(row) : this.#lastWith("id", id);
  }

  async getHistoryByAudioId(audioId: string): Promise<VoiceHistoryModel | null> {
    const [row] = await this.#stored("audio_id", audioId, (query) =>
      this.repository.getByQuery(query),
    );
    return row ? this.#renewLast(row) : this.#lastWith("audio_id", audioId);
  }

  updateHistoryById(id: string, changes: VoiceHistoryValues): Promise<VoiceHistoryModel | null> {
    return this.#update("id", id, changes);
  }

  /** A status of null says that the recording was silent. */
  updateHistoryByAudioId(
    audioId: string,
    changes: VoiceHistoryValues,
  ): Promise<VoiceHistoryModel | null> {
    return this.#update("audio_id", audioId, changes);
  }

  /** The recording goes with its row. */
  deleteHistoryById(id: string): Promise<VoiceHistoryModel | null> {
    return this.#delete("id", id);
  }

  deleteHistoryByAudioId(audioId: string): Promise<VoiceHistoryModel | null> {
    return this.#delete("audio_id", audioId);
  }

  /** What belongs to who is signed in, and what belongs to nobody: rows and sounds. */
  async deleteAllHistory(): Promise<void> {
    const userId = (await readUserInfo())?.auth?.user_id ?? null;
    await this.#deleteOf([userId, "", null]);
  }

  /** Whoever has closed their account leaves nothing; the rows of others stay. */
  async deleteHistoryOfUser(userId: string): Promise<void> {
    if (this.lastHistory?.user_id === userId) this.lastHistory = null;
    await this.#deleteOf([userId]);
  }

  /**
   * The app may end in between, and the rows tell what is still to go: a sound without its
   * own would be taken for a dictation that was cut off, and come back. Last go the sounds of
   * those that have begun meanwhile.
   */
  async #deleteOf(owners: (string | null)[]): Promise<void> {
    await removeCopies();
    await this.#deleteSounds(owners, true);
    for (const owner of owners) {
      await this.repository.deleteByQuery([where("user_id", "=", owner)], []);
    }
    await this.#deleteSounds(owners, false);
  }

  /** Of these people and of nobody. Those with a row may be left to it. */
  async #deleteSounds(owners: (string | null)[], hasTheirRows: boolean): Promise<void> {
    const folders = await audioCacheService.listRecordings();
    // Asked before the rows are read: whatever has ended by then has its own.
    const isBusy = await isDictating();
    const known = await this.readFolders();
    const gone: string[] = [];
    for (const [index, { path }] of folders.entries()) {
      const isTheirs = known.has(path)
        ? hasTheirRows && owners.includes(known.get(path) ?? null)
        : [...owners, null].includes(await audioCacheService.readOwner(path));
      if (!isTheirs) continue;
      // The newest is being spoken, or can be sent again; it goes once that is over.
      if (isBusy && index === 0) await audioCacheService.markUnkept(path);
      else gone.push(path);
    }
    await audioCacheService.clearAudioCaches(gone);
  }

  /** Of all recordings that a row tells of: their folders, and whose they are. */
  async readFolders(): Promise<Map<string, string | null>> {
    const rows = await this.repository.getByQuery(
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

  /**
   * Removes what each person no longer wants to keep, also while they are signed out.
   * The rows that it answers hold only their ids and the path.
   */
  async deleteHistoryByDurationSeconds(): Promise<VoiceHistoryModel[]> {
    const settings = await appSettingService.getAppSettings();
    const choices = Object.entries(settings.historyDurationByUser ?? {});
    const others = choices.map(([userId]) => where("user_id", "!=", userId));
    const removed = await this.#deleteOlder(settings.historyDurationSeconds, others);
    for (const [userId, duration] of choices) {
      removed.push(...(await this.#deleteOlder(duration, [where("user_id", "=", userId)])));
    }
    // A dictation that has just begun needs what stands around it.
    if (removed.length > 0 && !(await isDictating())) await removeCopies();
    return removed;
  }

  async #deleteOlder(duration: number, query: Query<keyof VoiceHistoryValues>) {
    if (duration === KEEP_FOREVER) return [];
    if (duration === KEEP_NOTHING) return this.#deleteMany(query);
    // On a phone that has woken up in another year, everything would be too old.
    if (!securityService.isDateRight()) return [];
    return this.#deleteMany([...query, where("created_at", "<=", Date.now() - duration)]);
  }

  /**
   * What is too old for the list of who is signed in. They have just agreed to lose it, and
   * the list is all they go by: no other clock is asked.
   */
  async deleteUnlisted(): Promise<void> {
    const { userId, retention } = await readChoice();
    if (retention === KEEP_FOREVER) return;
    await removeCopies();
    await this.#deleteMany([
      where("user_id", "=", userId),
      where("created_at", "<=", securityService.getTime() - retention),
    ]);
  }

  async #deleteMany(query: Query<keyof VoiceHistoryValues>): Promise<VoiceHistoryModel[]> {
    const removed: VoiceHistoryModel[] = [];
    let rows: VoiceHistoryModel[];
    do {
      rows = await this.repository.getByQuery(
        [...query, take(ROWS_AT_ONCE)],
        ["audio_id", "audio_local_path"],
      );
      if (rows.length === 0) break;
      // Before their rows: alone, they would be taken for dictations that were cut off.
      await audioCacheService.clearAudioCaches(rows.map((row) => row.audio_local_path));
      await this.repository.deleteByQuery([among(rows)], []);
      removed.push(...rows);
    } while (rows.length === ROWS_AT_ONCE);
    return removed;
  }

  /** Removes the recordings of rows older than `age`, and keeps the rows; answers how many. */
  async deleteHistoryAudioFiles(age: number, batchSize = 0): Promise<number> {
    if (!securityService.isDateRight()) return 0;
    const query = [
      where("created_at", "<=", Date.now() - age),
      where("audio_local_path", "!=", null),
      sortBy("created_at", "ASC"),
      ...(batchSize > 0 ? [take(batchSize)] : []),
    ];
    let cleared = 0;
    for (let batch = 0; batch < MAX_AUDIO_BATCHES; batch++) {
      const rows = await this.repository.getByQuery(query);
      const results = await Promise.allSettled(
        rows.map(async ({ id, audio_local_path }) => {
          await audioCacheService.clearAudioCache(audio_local_path);
          await this.repository.updateById(id, { audio_local_path: null });
        }),
      );
      cleared += results.filter(({ status }) => status === "fulfilled").length;
      if (rows.length === 0 || rows.length < batchSize) break;
      if (batchSize > 0) await promiseDelay(PAUSE_BETWEEN_AUDIO_BATCHES);
    }
    return cleared;
  }

  /** What is secret never has a row in the file. */
  addHistory(
    values: VoiceHistoryValues & { id?: string },
    isSecret = false,
  ): Promise<VoiceHistoryModel> {
    return this.#whileAdding(values.audio_id, async () => {
      const now = securityService.getTime(false);
      const whole = { status: null, created_at: now, updated_at: now, ...values };
      const settings = await appSettingService.getAppSettings();
      const isWanted = !isSecret && keptFor(settings, values.user_id) !== KEEP_NOTHING;
      // First: the phone may end the app, and the clock does not tell who was there.
      if (isWanted) await audioCacheService.markOwner(values.audio_local_path, values.user_id);
      else await audioCacheService.markUnkept(values.audio_local_path);
      await this.settleLast();
      const isKept = isWanted && (await database.isUsable());
      const row = isKept && (await this.repository.create(whole).catch(reportUnwritten));
      if (row) this.emit("onCreateHistory", row);
      const raw = { ...VoiceHistoryModel.toRaw(whole), id: values.id ?? uuidV4() };
      this.lastHistory = row || new VoiceHistoryModel(raw);
      this.#isLastAhead = false;
      return this.lastHistory;
    });
  }

  addHistoryWithStartAudioParams(
    startAudio: StartAudioMessage,
    audioPath: string,
    mode: VoiceSessionModeEnum,
    modeMeta: VoiceModeMeta | null = null,
    isSecret = false,
  ): Promise<VoiceHistoryModel> {
    const { audio_id, audio_metadata, audio_context, device_id, device_name } = startAudio;
    return this.#whileAdding(audio_id, async () => {
      const user = await readUserInfo();
      const application = audio_context.active_application;
      const row = {
        id: audio_id,
        audio_id,
        status: null,
        duration: 0,
        mode,
        mode_meta: modeMeta,
        audio_local_path: audioPath,
        audio_metadata,
        audio_context,
        refined_text: "",
        debug_info: null,
        user_id: user?.auth?.user_id ?? "",
        app_version: TALVORAN_APP_VERSION,
        mic_device: device_id || DEFAULT_MICROPHONE_ID,
        mic_device_info: device_name || DEFAULT_MICROPHONE_NAME,
        languages: audio_context.device_environment.locale || "zh-CN",
        detected_language: "zh-CN",
        hasRevertedAI: false,
        edited_text_attempts: 0,
        focused_app_name: application.app_name,
        focused_app_bundle_id: application.app_identifier,
        focused_app_window_title: application.window_title,
      };
      return this.addHistory(row, isSecret);
    });
  }

  async #whileAdding<Row>(audioId: string | null | undefined, add: () => Promise<Row>) {
    if (!audioId) return add();
    const added = add();
    this.#adding.set(audioId, added);
    try {
      return await added;
    } finally {
      if (this.#adding.get(audioId) === added) this.#adding.delete(audioId);
    }
  }

  /** Finds no rows while the file cannot be used, as when no history is kept. */
  async #stored(
    key: Key,
    value: string,
    run: (query: Query<Key>) => Promise<VoiceHistoryModel[]>,
  ): Promise<VoiceHistoryModel[]> {
    await this.#adding.get(value)?.catch(() => {});
    if (!(await database.isUsable())) return [];
    try {
      return await run([where(key, "=", value)]);
    } catch (error) {
      // The latest recording goes on in memory while the file is locked, or the disk is full.
      if (!this.#lastWith(key, value)) throw error;
      this.#isLastAhead = true;
      reportUnwritten(error);
      return [];
    }
  }

  async #update(key: Key, value: string, changes: VoiceHistoryValues) {
    const isSilent = "status" in changes && !changes.status;
    const whole: VoiceHistoryValues = isSilent ? { ...changes, title: "silence" } : changes;
    // A transcript stays one, whatever a later attempt comes to.
    const isFailure = whole.status === "error" || whole.status === "dismissed";
    const [row] = await this.#stored(key, value, (query) =>
      this.repository.updateByQuery(
        isFailure ? [...query, where("status", "!=", "transcript")] : query,
        whole,
      ),
    );
    if (row) {
      this.emit("onUpdateHistory", row);
      return this.#renewLast(row);
    }
    const last = this.#lastWith(key, value);
    if (!last || (isFailure && last.status === "transcript")) return last;
    this.lastHistory = new VoiceHistoryModel({ ...last.raw, ...VoiceHistoryModel.toRaw(whole) });
    // A history that is kept and could not be written finds the sound at the next start.
    const isOver = whole.status === "dismissed" || whole.status === "transcript";
    if (isOver) await this.#dropUnkept();
    return this.lastHistory;
  }

  /** The latest recording is over. What the file did not take at its time may find room now. */
  async settleLast(): Promise<void> {
    const { id, title, status, duration, refined_text } = this.lastHistory ?? {};
    // One without words has a title in place of a status.
    if (this.#isLastAhead && id && (title || status)) {
      this.#isLastAhead = false;
      await this.#update("id", id, { status, duration, refined_text });
    }
    await this.#dropUnkept();
  }

  /** Nothing else knows of the latest recording where no history is kept, or it was deleted. */
  async #dropUnkept(): Promise<void> {
    const path = this.lastHistory?.audio_local_path;
    if (await audioCacheService.isUnkept(path)) await audioCacheService.clearAudioCache(path);
  }

  async #delete(key: Key, value: string) {
    const [found = this.#lastWith(key, value)] = await this.#stored(key, value, (query) =>
      this.repository.getByQuery(query, ["audio_local_path"]),
    );
    // Before its row: alone, it would be taken for a dictation that was cut off.
    await audioCacheService.clearAudioCache(found?.audio_local_path);
    const [row = null] = await this.#stored(key, value, (query) =>
      this.repository.deleteByQuery(query),
    );
    if (row) {
      this.emit("onDeleteHistory", row);
      await this.#forgetAround(row);
    }
    return row;
  }

  /** Other dictations keep what stood around them: the deleted words go from there, too. */
  async #forgetAround({ user_id, refined_text }: VoiceHistoryModel): Promise<void> {
    const text = refined_text?.trim();
    if (!text) return;
    // As it is written in a record; of a long text, hosts may have told one end alone.
    const words = JSON.stringify(text).slice(1, -1);
    const ends = [...new Set([words.slice(0, TELLING), words.slice(-TELLING)])];
    // All rows in one go: a short word stands around thousands of others.
    await this.repository.db.write(
      ...ends.map((end): SqlStatement => [FORGET_AROUND, [user_id, end]]),
    );
  }

  #renewLast(row: VoiceHistoryModel): VoiceHistoryModel {
    if (row.id === this.lastHistory?.id && !this.#isLastAhead) this.lastHistory = row;
    return row;
  }

  #lastWith(key: Key, value: string): VoiceHistoryModel | null {
    return this.lastHistory?.[key] === value ? this.lastHistory : null;
  }
}

/** For how long who is signed in keeps their history. */
async function readChoice() {
  const [settings, user] = await Promise.all([appSettingService.getAppSettings(), readUserInfo()]);
  const userId = user?.auth?.user_id ?? null;
  return { userId, retention: keptFor(settings, userId) };
}

function reportUnwritten(error: unknown): undefined {
  reportFailure("The history cannot be written:", error);
}

export const voiceHistoryService = new VoiceHistoryService();
