import { DEFAULT_MICROPHONE_ID, DEFAULT_MICROPHONE_NAME } from "../../foundation/appConstants";
import { TALVORAN_APP_VERSION } from "../../foundation/configConstants";
import { EventEmitter } from "../../foundation/EventEmitter";
import { reportFailure } from "../../foundation/errorReporting";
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
import { type Query, sortBy, take, where } from "./sqlite/query";
import {
  VoiceHistoryModel,
  type VoiceHistoryValues,
  type VoiceModeMeta,
} from "./VoiceHistoryModel";

/** There may be years of them, and a dictation that begins meanwhile must get its row. */
const ROWS_AT_ONCE = 1000;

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
    const [settings, user, isUsable] = await Promise.all([
      appSettingService.getAppSettings(),
      readUserInfo(),
      database.isUsable(),
    ]);
    const userId = user?.auth?.user_id ?? null;
    const retention = keptFor(settings, userId);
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
    await this.#deleteSounds(owners);
    for (const owner of owners) {
      await this.repository.deleteByQuery([where("user_id", "=", owner)], []);
    }
    await this.#deleteSounds();
  }

  /** Those of these people, and those without a row. */
  async #deleteSounds(owners: (string | null)[] = []): Promise<void> {
    const folders = await audioCacheService.listRecordings();
    // Asked before the rows are read: whatever has ended by then has its own.
    const isBusy = await isDictating();
    const kept = await this.foldersWithRow(owners.map((owner) => where("user_id", "!=", owner)));
    for (const [index, { path }] of folders.entries()) {
      if (kept.has(path)) continue;
      // The newest is being spoken, or can be sent again; it goes once that is over.
      if (isBusy && index === 0) await audioCacheService.markUnkept(path);
      else await audioCacheService.clearAudioCache(path);
    }
  }

  /** The folders of all recordings that a row tells of, whoever's it is. */
  async foldersWithRow(query: Query<"user_id"> = []): Promise<Set<string>> {
    const rows = await this.repository.getByQuery(
      [...query, where("audio_local_path", "!=", null)],
      ["audio_local_path"],
    );
    return new Set(
      rows.map(({ audio_local_path }) => audioCacheService.getAudioDirPath(audio_local_path)),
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
    return removed;
  }

  async #deleteOlder(duration: number, query: Query<keyof VoiceHistoryValues>) {
    if (duration === KEEP_FOREVER) return [];
    if (duration === KEEP_NOTHING) return this.#deleteMany(query);
    // On a phone that has woken up in another year, everything would be too old.
    if (!securityService.isDateRight()) return [];
    return this.#deleteMany([...query, where("created_at", "<=", Date.now() - duration)]);
  }

  async #deleteMany(query: Query<keyof VoiceHistoryValues>): Promise<VoiceHistoryModel[]> {
    const removed: VoiceHistoryModel[] = [];
    let rows: VoiceHistoryModel[];
    do {
      rows = await this.repository.deleteByQuery(
        [...query, take(ROWS_AT_ONCE)],
        ["audio_id", "audio_local_path"],
      );
      await Promise.allSettled(
        rows.map((row) => audioCacheService.clearAudioCache(row.audio_local_path)),
      );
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
      await this.dropUnkept();
      if (!isWanted) await audioCacheService.markUnkept(values.audio_local_path);
      const isKept = isWanted && (await database.isUsable());
      const row = isKept && (await this.repository.create(whole).catch(reportUnwritten));
      if (row) this.emit("onCreateHistory", row);
      const raw = { ...VoiceHistoryModel.toRaw(whole), id: values.id ?? uuidV4() };
      this.lastHistory = row || new VoiceHistoryModel(raw);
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
    if (isOver) await this.dropUnkept();
    return this.lastHistory;
  }

  /** Nothing else knows of the latest recording where no history is kept, or it was deleted. */
  async dropUnkept(): Promise<void> {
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
    if (row) this.emit("onDeleteHistory", row);
    return row;
  }

  #renewLast(row: VoiceHistoryModel): VoiceHistoryModel {
    if (row.id === this.lastHistory?.id) this.lastHistory = row;
    return row;
  }

  #lastWith(key: Key, value: string): VoiceHistoryModel | null {
    return this.lastHistory?.[key] === value ? this.lastHistory : null;
  }
}

function reportUnwritten(error: unknown): undefined {
  reportFailure("The history cannot be written:", error);
}

export const voiceHistoryService = new VoiceHistoryService();
