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
import {
  deleteExpiredHistory,
  deleteHistoryOfUsers,
  deleteOldRecordings,
  deleteTranscriptFromOtherRows,
} from "./deleteHistory";
import { groupHistorySections } from "./groupHistorySections";
import { historyRepository } from "./historyRepository";
import {
  getHistoryRetentionMs,
  KEEP_FOREVER,
  KEEP_NOTHING,
  readHistoryRetention,
} from "./retention";
import type { PaginationOptions, PaginationResult } from "./sqlite/BaseRepository";
import { type Query, where } from "./sqlite/query";
import {
  VoiceHistoryModel,
  type VoiceHistoryValues,
  type VoiceModeMeta,
} from "./VoiceHistoryModel";

type IdColumn = "id" | "audio_id";

interface VoiceHistoryEvents {
  onCreateHistory: [row: VoiceHistoryModel];
  onUpdateHistory: [row: VoiceHistoryModel];
  onDeleteHistory: [row: VoiceHistoryModel];
}

/**
 * Manages the dictation history. The keyboard and the main app share the same rows, but events are
 * emitted only in the app that made the change.
 */
export class VoiceHistoryService extends EventEmitter<VoiceHistoryEvents> {
  readonly repository = historyRepository;
  readonly groupHistorySections = groupHistorySections;
  readonly deleteHistoryByDurationSeconds = deleteExpiredHistory;
  readonly deleteHistoryAudioFiles = deleteOldRecordings;

  /**
   * The latest dictation of this app. If the history is turned off or can't be saved, this is the
   * only copy. It is needed to finish or retry the dictation.
   */
  lastHistory: VoiceHistoryModel | null = null;
  /**
   * True if changes to `lastHistory` couldn't be saved yet, because the database was locked or the
   * disk was full.
   */
  #hasUnsavedChanges = false;
  /**
   * Rows that are still being created, keyed by `audioId`. Other operations on the same row wait
   * until it exists.
   */
  readonly #pendingAdditions = new Map<string, Promise<unknown>>();

  /**
   * Returns a page of the signed-in user's history. Excludes dictations that are in progress,
   * silent or expired.
   */
  async getPaginationHistories(
    options: Omit<PaginationOptions<keyof VoiceHistoryValues>, "query">,
  ): Promise<PaginationResult<VoiceHistoryModel>> {
    const [{ userId, retention }, isUsable] = await Promise.all([
      readHistoryRetention(),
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
        : [where("created_at", ">", securityService.getTrustedTime() - retention)]),
    ];
    return this.repository.getPagination({ ...options, query });
  }

  async getHistoryById(id: string): Promise<VoiceHistoryModel | null> {
    const row = await this.repository.getById(id);
    return row ? this.#refreshLastHistory(row) : this.#findLastHistory("id", id);
  }

  async getHistoryByAudioId(audioId: string): Promise<VoiceHistoryModel | null> {
    const [row] = await this.#runOnStoredRows("audio_id", audioId, (query) =>
      this.repository.getByQuery(query),
    );
    return row ? this.#refreshLastHistory(row) : this.#findLastHistory("audio_id", audioId);
  }

  updateHistoryById(id: string, changes: VoiceHistoryValues): Promise<VoiceHistoryModel | null> {
    return this.#updateRow("id", id, changes);
  }

  /**
   * Updates the history row of a dictation. Setting the status to null marks the dictation as
   * silent.
   */
  updateHistoryByAudioId(
    audioId: string,
    changes: VoiceHistoryValues,
  ): Promise<VoiceHistoryModel | null> {
    return this.#updateRow("audio_id", audioId, changes);
  }

  /** Deletes the history row and its recording's files. */
  deleteHistoryById(id: string): Promise<VoiceHistoryModel | null> {
    return this.#deleteRow("id", id);
  }

  deleteHistoryByAudioId(audioId: string): Promise<VoiceHistoryModel | null> {
    return this.#deleteRow("audio_id", audioId);
  }

  /**
   * Deletes the rows and recordings of the signed-in user, and those that don't belong to any user.
   */
  async deleteAllHistory(): Promise<void> {
    const userId = (await readUserInfo())?.auth?.user_id ?? null;
    await deleteHistoryOfUsers([userId, "", null]);
  }

  /**
   * Deletes the history of a user who has closed their account. Keeps the rows of all other users.
   */
  async deleteHistoryOfUser(userId: string): Promise<void> {
    if (this.lastHistory?.user_id === userId) this.lastHistory = null;
    await deleteHistoryOfUsers([userId]);
  }

  /**
   * Adds a history row for a new dictation. The row is kept only in memory if the user dictates a
   * password or has turned the history off.
   */
  addHistory(
    values: VoiceHistoryValues & { id?: string },
    isPassword = false,
  ): Promise<VoiceHistoryModel> {
    return this.#trackAddition(values.audio_id, async () => {
      const now = securityService.getTrustedTime(false);
      const fullValues = { status: null, created_at: now, updated_at: now, ...values };
      const settings = await withRetries(() => appSettingService.getAppSettings());
      const shouldSave =
        !isPassword && getHistoryRetentionMs(settings, values.user_id) !== KEEP_NOTHING;
      // Create the marker file before the row. If the app is killed in between, the marker tells
      // `recoverRecordings` who made the recording, or that the recording must be deleted.
      if (shouldSave)
        await audioCacheService.markRecordingOwner(values.audio_local_path, values.user_id);
      else await audioCacheService.excludeFromHistory(values.audio_local_path);
      await this.flushLastHistory();
      const canSave = shouldSave && (await database.isUsable());
      const row = canSave && (await this.repository.create(fullValues).catch(reportWriteError));
      if (row) this.emit("onCreateHistory", row);
      const raw = { ...VoiceHistoryModel.toRaw(fullValues), id: values.id ?? uuidV4() };
      this.lastHistory = row || new VoiceHistoryModel(raw);
      this.#hasUnsavedChanges = false;
      return this.lastHistory;
    });
  }

  addHistoryWithStartAudioParams(
    startAudio: StartAudioMessage,
    audioPath: string,
    mode: VoiceSessionModeEnum,
    modeMeta: VoiceModeMeta | null = null,
    isPassword = false,
  ): Promise<VoiceHistoryModel> {
    const { audio_id, audio_metadata, audio_context, device_id, device_name } = startAudio;
    return this.#trackAddition(audio_id, async () => {
      const userInfo = await withRetries(readUserInfo);
      const application = audio_context.active_application;
      const values = {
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
        user_id: userInfo?.auth?.user_id ?? "",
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
      return this.addHistory(values, isPassword);
    });
  }

  /**
   * Removes the latest dictation from the database and keeps it only in memory. Its audio files are
   * deleted when the dictation ends.
   */
  async moveHistoryToMemory(audioId: string): Promise<void> {
    const row = await this.getHistoryByAudioId(audioId);
    await audioCacheService.excludeFromHistory(row?.audio_local_path);
    const [deletedRow] = await this.#runOnStoredRows("audio_id", audioId, (query) =>
      this.repository.deleteByQuery(query),
    );
    if (deletedRow) this.emit("onDeleteHistory", deletedRow);
  }

  async #trackAddition<Row>(audioId: string | null | undefined, add: () => Promise<Row>) {
    if (!audioId) return add();
    const addition = add();
    this.#pendingAdditions.set(audioId, addition);
    try {
      return await addition;
    } finally {
      if (this.#pendingAdditions.get(audioId) === addition) this.#pendingAdditions.delete(audioId);
    }
  }

  /**
   * Runs an operation on the stored rows with this ID. Returns an empty array if the database can't
   * be used. The caller then falls back to `lastHistory`.
   */
  async #runOnStoredRows(
    column: IdColumn,
    value: string,
    operation: (query: Query<IdColumn>) => Promise<VoiceHistoryModel[]>,
  ): Promise<VoiceHistoryModel[]> {
    await this.#pendingAdditions.get(value)?.catch(() => {});
    if (!(await database.isUsable())) return [];
    try {
      return await operation([where(column, "=", value)]);
    } catch (error) {
      // The database may be locked or the disk full. The latest dictation can continue, because its
      // row is also in memory.
      if (!this.#findLastHistory(column, value)) throw error;
      this.#hasUnsavedChanges = true;
      reportWriteError(error);
      return [];
    }
  }

  async #updateRow(column: IdColumn, value: string, changes: VoiceHistoryValues) {
    const isSilent = "status" in changes && !changes.status;
    const fullChanges: VoiceHistoryValues = isSilent ? { ...changes, title: "silence" } : changes;
    // A failed or cancelled retry must not change a row that already has a transcript.
    const isFailure = fullChanges.status === "error" || fullChanges.status === "dismissed";
    const [row] = await this.#runOnStoredRows(column, value, (query) =>
      this.repository.updateByQuery(
        isFailure ? [...query, where("status", "!=", "transcript")] : query,
        fullChanges,
      ),
    );
    if (row) {
      this.emit("onUpdateHistory", row);
      return this.#refreshLastHistory(row);
    }
    const lastHistory = this.#findLastHistory(column, value);
    if (!lastHistory || (isFailure && lastHistory.status === "transcript")) return lastHistory;
    this.lastHistory = new VoiceHistoryModel({
      ...lastHistory.raw,
      ...VoiceHistoryModel.toRaw(fullChanges),
    });
    // Delete the recording only if it is excluded from the history. If its row just couldn't be
    // saved, `recoverRecordings` needs the recording to create the row later.
    const hasEnded = fullChanges.status === "dismissed" || fullChanges.status === "transcript";
    if (hasEnded) await this.#deleteExcludedRecording();
    return this.lastHistory;
  }

  /**
   * Retries the last update of the latest dictation's history row if it failed. Also deletes the
   * recording if it is excluded from the history.
   */
  async flushLastHistory(): Promise<void> {
    const { id, title, status, duration, refined_text } = this.lastHistory ?? {};
    // Save only finished dictations. They have a status or, if nothing was said, a title.
    if (this.#hasUnsavedChanges && id && (title || status)) {
      this.#hasUnsavedChanges = false;
      await this.#updateRow("id", id, { status, duration, refined_text });
    }
    await this.#deleteExcludedRecording();
  }

  /**
   * Deletes the latest recording if it is excluded from the history. Such a recording has no
   * history row, so its files aren't deleted together with a row.
   */
  async #deleteExcludedRecording(): Promise<void> {
    const path = this.lastHistory?.audio_local_path;
    if (await audioCacheService.isExcludedFromHistory(path))
      await audioCacheService.clearAudioCache(path);
  }

  async #deleteRow(column: IdColumn, value: string) {
    const [rowToDelete = this.#findLastHistory(column, value)] = await this.#runOnStoredRows(
      column,
      value,
      (query) => this.repository.getByQuery(query, ["audio_local_path"]),
    );
    // Delete the recording before its row. If the row were deleted first and the app were then
    // killed, `recoverRecordings` would add the recording to the history again.
    await audioCacheService.clearAudioCache(rowToDelete?.audio_local_path);
    const [row = null] = await this.#runOnStoredRows(column, value, (query) =>
      this.repository.deleteByQuery(query),
    );
    if (row) {
      this.emit("onDeleteHistory", row);
      await deleteTranscriptFromOtherRows(row);
    }
    return row;
  }

  #refreshLastHistory(row: VoiceHistoryModel): VoiceHistoryModel {
    if (row.id === this.lastHistory?.id && !this.#hasUnsavedChanges) this.lastHistory = row;
    return row;
  }

  #findLastHistory(column: IdColumn, value: string): VoiceHistoryModel | null {
    return this.lastHistory?.[column] === value ? this.lastHistory : null;
  }
}

function reportWriteError(error: unknown): undefined {
  reportFailure("The history can't be saved:", error);
}

export const voiceHistoryService = new VoiceHistoryService();
