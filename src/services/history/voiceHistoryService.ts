import { DEFAULT_MICROPHONE_ID, DEFAULT_MICROPHONE_NAME } from "../../foundation/appConstants";
import { TALVORAN_APP_VERSION } from "../../foundation/configConstants";
import { EventEmitter } from "../../foundation/EventEmitter";
import { reportFailure } from "../../foundation/errorReporting";
import type { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import { appSettingService } from "../../foundation/settings/appSettingService";
import { withRetries } from "../../foundation/tasks/withRetries";
import { uuidV4 } from "../../foundation/uuid";
import { securityService } from "../api/securityService";
import { audioCacheService } from "../audio/files/audioCacheService";
import { readUserInfo } from "../auth/userInfo";
import type { StartAudioMessage } from "../voice/startAudioMessage";
import { database } from "./database";
import { groupHistorySections } from "./groupHistorySections";
import { historyRows } from "./historyRows";
import { forgetAround, removeHistoryOf, removeOldSounds, removeOutdated } from "./removeHistory";
import { getRetention, KEEP_FOREVER, KEEP_NOTHING, readRetention } from "./retention";
import type { PaginationOptions, PaginationResult } from "./sqlite/BaseRepository";
import { type Query, where } from "./sqlite/query";
import {
  VoiceHistoryModel,
  type VoiceHistoryValues,
  type VoiceModeMeta,
} from "./VoiceHistoryModel";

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
  readonly repository = historyRows;
  readonly groupHistorySections = groupHistorySections;
  readonly deleteHistoryByDurationSeconds = removeOutdated;
  readonly deleteHistoryAudioFiles = removeOldSounds;

  /**
   * The latest recording of this app. While no history is kept, or its file cannot be
   * written, this is the only place of that row: a dictation still ends and can be sent again.
   */
  lastHistory: VoiceHistoryModel | null = null;
  /** The file was locked, or the disk full, and did not take all of it. */
  #isLastAhead = false;
  /** By audio id. What concerns a recording waits until its row is there. */
  readonly #adding = new Map<string, Promise<unknown>>();

  /** Of the user who is signed in: what has an end and is not too old. */
  async getPaginationHistories(
    options: Omit<PaginationOptions<keyof VoiceHistoryValues>, "query">,
  ): Promise<PaginationResult<VoiceHistoryModel>> {
    const [{ userId, retention }, isUsable] = await Promise.all([
      readRetention(),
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
    await removeHistoryOf([userId, "", null]);
  }

  /** Whoever has closed their account leaves nothing; the rows of others stay. */
  async deleteHistoryOfUser(userId: string): Promise<void> {
    if (this.lastHistory?.user_id === userId) this.lastHistory = null;
    await removeHistoryOf([userId]);
  }

  /** What is secret never has a row in the file. */
  addHistory(
    values: VoiceHistoryValues & { id?: string },
    isSecret = false,
  ): Promise<VoiceHistoryModel> {
    return this.#whileAdding(values.audio_id, async () => {
      const now = securityService.getTime(false);
      const whole = { status: null, created_at: now, updated_at: now, ...values };
      const settings = await withRetries(() => appSettingService.getAppSettings());
      const isWanted = !isSecret && getRetention(settings, values.user_id) !== KEEP_NOTHING;
      // First: the phone may end the app, and the clock does not tell who was there.
      if (isWanted) await audioCacheService.markOwner(values.audio_local_path, values.user_id);
      else await audioCacheService.excludeFromHistory(values.audio_local_path);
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
      const user = await withRetries(readUserInfo);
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

  /** Keeps the row of the latest recording in memory alone; its files are deleted with its end. */
  async moveToMemory(audioId: string): Promise<void> {
    const row = await this.getHistoryByAudioId(audioId);
    await audioCacheService.excludeFromHistory(row?.audio_local_path);
    const [stored] = await this.#stored("audio_id", audioId, (query) =>
      this.repository.deleteByQuery(query),
    );
    if (stored) this.emit("onDeleteHistory", stored);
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
    if (await audioCacheService.isExcludedFromHistory(path))
      await audioCacheService.clearAudioCache(path);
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
      await forgetAround(row);
    }
    return row;
  }

  #renewLast(row: VoiceHistoryModel): VoiceHistoryModel {
    if (row.id === this.lastHistory?.id && !this.#isLastAhead) this.lastHistory = row;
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
