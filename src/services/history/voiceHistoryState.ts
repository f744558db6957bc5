import { useEffect } from "react";
import type { VoiceRecorderStateRecord } from "../../foundation/native/stored/VoiceRecorderStateRecord";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { appSettingsActions } from "../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { t } from "../../i18n/i18n";
import { GlobalToast } from "../../ui/overlays/GlobalToast";
import { isCurrentUser } from "../auth/authChanges";
import { createPerUserStore } from "../auth/createPerUserStore";
import { readUserInfo } from "../auth/userInfo";
import { isDictationActive } from "../voice/dictation";
import { useVoiceRecorderState } from "../voice/voiceRecorderStore";
import { cleanUpHistory, useHistoryCleanUp } from "./cleanUpHistory";
import { deleteDictatedTextCopies } from "./deleteDictatedTextCopies";
import { deleteExpiredHistoryOfCurrentUser } from "./deleteHistory";
import { KEEP_NOTHING } from "./retention";
import { VoiceHistoryModel } from "./VoiceHistoryModel";
import { voiceHistoryService } from "./voiceHistoryService";
import { voiceRetryService } from "./voiceRetryService";

const { ERROR } = VoiceRecorderStatusEnum;
const PAGE_SIZE = 20;
/** The maximum number of rows to read again when the list is reloaded. Older rows rarely change. */
const MAX_RELOADED_ROWS = 200;

/**
 * The columns that the history list needs. All other columns are loaded only for individual rows.
 */
const LIST_COLUMNS = [
  "created_at",
  "updated_at",
  "audio_id",
  "status",
  "refined_text",
  "audio_local_path",
  "user_id",
] as const;

export interface VoiceHistoryState {
  /** The loaded rows, newest first. */
  data: VoiceHistoryModel[];
  /** The number of the last loaded page. `totalPage` and `totalCount` are from the latest query. */
  page: number;
  pageSize: number;
  totalPage: number;
  totalCount: number;
  isRefreshing: boolean;
  isFetchingNextPage: boolean;
  hasNextPage: boolean;
}

export const useVoiceHistoryState = createPerUserStore<VoiceHistoryState>({
  data: [],
  page: 1,
  pageSize: PAGE_SIZE,
  totalPage: 0,
  totalCount: 0,
  isRefreshing: false,
  isFetchingNextPage: false,
  hasNextPage: false,
});

const { getState, setState, getInitialState } = useVoiceHistoryState;
let lastLoadId = 0;
/**
 * True if a reload was requested while rows were loading. Triggers another reload afterwards,
 * because the current result may lack new rows.
 */
let isReloadPending = false;

/** Loads rows into the list. Does nothing if rows are already being loaded. */
async function loadRows(
  loadingFlag: "isRefreshing" | "isFetchingNextPage",
  page: number,
  pageSize: number,
  mergeRows: (
    loadedRows: VoiceHistoryModel[],
    currentRows: VoiceHistoryModel[],
  ) => VoiceHistoryModel[],
): Promise<void> {
  if (getState().isRefreshing || getState().isFetchingNextPage) return;
  const loadId = ++lastLoadId;
  // Ignore the result if the state was reset in the meantime, because the user signed out or
  // deleted the history.
  const isCurrentLoad = () => loadId === lastLoadId && getState()[loadingFlag];
  setState({ [loadingFlag]: true });
  try {
    const result = await voiceHistoryService.getPaginationHistories({
      page,
      pageSize,
      sortKey: "created_at",
      sortOrder: "desc",
      columnNames: LIST_COLUMNS,
    });
    if (!isCurrentLoad()) return;
    const data = mergeRows(result.data, getState().data);
    setState({
      data,
      page: Math.max(1, Math.ceil(data.length / PAGE_SIZE)),
      totalPage: Math.ceil(result.totalCount / PAGE_SIZE),
      totalCount: result.totalCount,
      hasNextPage: result.totalCount > data.length,
      [loadingFlag]: false,
    });
  } finally {
    if (isCurrentLoad()) setState({ [loadingFlag]: false });
  }
  if (isReloadPending) await reloadHistory();
}

/**
 * Reloads the listed rows, but at most `MAX_RELOADED_ROWS`. Keeps the older ones, so that the list
 * keeps its scroll position. New rows appear at the top.
 */
async function reloadHistory(): Promise<void> {
  isReloadPending = getState().isRefreshing || getState().isFetchingNextPage;
  if (isReloadPending) return;
  const pageCount = Math.ceil(Math.min(getState().data.length, MAX_RELOADED_ROWS) / PAGE_SIZE);
  const pageSize = Math.max(1, pageCount) * PAGE_SIZE;
  await loadRows("isRefreshing", 1, pageSize, (loadedRows, currentRows) => {
    const currentRowById = new Map(
      currentRows.slice(0, 2 * MAX_RELOADED_ROWS).map((row) => [row.id, row]),
    );
    // Reuse the objects of unchanged rows, so that the list doesn't re-render them.
    const rows = loadedRows.map((row) => {
      const currentRow = currentRowById.get(row.id);
      return currentRow && LIST_COLUMNS.every((name) => currentRow.raw[name] === row.raw[name])
        ? currentRow
        : row;
    });
    const lastLoadedRow = loadedRows.at(-1);
    if (!lastLoadedRow || loadedRows.length < pageSize || !currentRowById.has(lastLoadedRow.id))
      return rows;
    return [
      ...rows,
      ...currentRows.slice(currentRows.findIndex(({ id }) => id === lastLoadedRow.id) + 1),
    ];
  });
}

async function loadMoreHistory(): Promise<void> {
  if (!getState().hasNextPage) return;
  // Calculate the page from the number of loaded rows, because rows may have been added or deleted
  // since the last page was loaded.
  const page = Math.floor(getState().data.length / PAGE_SIZE) + 1;
  await loadRows("isFetchingNextPage", page, PAGE_SIZE, (loadedRows, currentRows) => {
    const lastTime = getCreationTime(currentRows.at(-1));
    const lastPageIds = new Set(currentRows.slice(-PAGE_SIZE).map(({ id }) => id));
    return [
      ...currentRows,
      ...loadedRows.filter((row) => getCreationTime(row) <= lastTime && !lastPageIds.has(row.id)),
    ];
  });
}

const getCreationTime = (row?: VoiceHistoryModel) => Number(row?.raw.created_at ?? 0);

async function deleteHistoryItem(id: string): Promise<VoiceHistoryModel | null> {
  await deleteDictatedTextCopies();
  const row = await voiceHistoryService.deleteHistoryById(id);
  if (!row) return null;
  removeRowsFromList([row]);
  GlobalToast.success(t("history__delete__success"));
  return row;
}

async function deleteHistoryByDurationSeconds(reload = true): Promise<void> {
  removeRowsFromList(await cleanUpHistory());
  if (reload) await reloadHistory();
}

/**
 * Sets how long to keep the signed-in user's history. If `isDeletionConfirmed` is true, expired
 * dictations are deleted immediately, even if the device's clock isn't trusted.
 */
async function keepHistoryFor(duration: number, isDeletionConfirmed = false): Promise<void> {
  const userId = (await readUserInfo())?.auth?.user_id ?? "";
  await appSettingsActions.updateAppSettings((settings) => ({
    ...settings,
    historyDurationByUser: { ...settings.historyDurationByUser, [userId]: duration },
  }));
  if (duration === KEEP_NOTHING) await voiceHistoryService.deleteAllHistory();
  else if (isDeletionConfirmed) await deleteExpiredHistoryOfCurrentUser();
  await deleteHistoryByDurationSeconds();
}

async function deleteAllHistory(): Promise<void> {
  await voiceHistoryService.deleteAllHistory();
  setState(getInitialState(), true);
  GlobalToast.success(t("history__delete_all__success"));
}

const retryingIds = new Set<string>();

/** Uploads the recording again. Ignores further taps until the upload has finished. */
async function retryHistoryItem(id: string): Promise<void> {
  if (retryingIds.has(id)) return;
  retryingIds.add(id);
  const result = await voiceRetryService.retryByHistoryId(id).finally(() => retryingIds.delete(id));
  if (!result.success && result.errorDetails.message) {
    GlobalToast.error(result.errorDetails.message);
  }
}

export const voiceHistoryActions = {
  reloadHistory,
  loadMoreHistory,
  getHistoryItem: (id: string) => voiceHistoryService.getHistoryById(id),
  deleteHistoryItem,
  keepHistoryFor,
  deleteHistoryByDurationSeconds,
  deleteAllHistory,
  retryHistoryItem,
};

function upsertRowInList(row: VoiceHistoryModel): void {
  // Ignore transcripts that arrive after their user has signed out.
  if (!isCurrentUser(row.user_id)) return;
  const { data, hasNextPage } = getState();
  const listedRow = new VoiceHistoryModel(
    Object.fromEntries(["id", ...LIST_COLUMNS].map((name) => [name, row.raw[name] ?? null])),
  );
  const index = data.findIndex(({ id }) => id === row.id);
  if (index >= 0) {
    setState({ data: data.with(index, listedRow) });
    return;
  }
  const olderIndex = data.findIndex((item) => getCreationTime(item) <= getCreationTime(row));
  // Skip a row that is older than all loaded rows. It will appear when its page is loaded.
  if (olderIndex < 0 && hasNextPage) return;
  setState({ data: data.toSpliced(olderIndex < 0 ? data.length : olderIndex, 0, listedRow) });
}

function removeRowsFromList(rows: VoiceHistoryModel[]): void {
  const ids = new Set(rows.map(({ id }) => id));
  const data = getState().data.filter(({ id }) => !ids.has(id));
  if (data.length < getState().data.length) setState({ data });
}

/**
 * Returns a key that changes when a dictation ends, and again if its transcript arrives after an
 * error. Returns null while a dictation is active.
 */
const getEndedDictationKey = (state: VoiceRecorderStateRecord) =>
  isDictationActive(state)
    ? null
    : state.audioId + ((state.status === ERROR && state.refinedText) || "");

/** Keeps the history and its list up to date while the component is mounted. */
export function useInitVoiceHistory(): void {
  const endedDictationKey = useVoiceRecorderState(getEndedDictationKey);

  useEffect(() => {
    // The main app receives no history events for the keyboard's dictations, so reload the list
    // after each dictation.
    if (endedDictationKey !== null) fireAndForget(reloadHistory());
  }, [endedDictationKey]);

  useEffect(() => {
    const subscriptions = [
      voiceHistoryService.addListener("onCreateHistory", upsertRowInList),
      voiceHistoryService.addListener("onUpdateHistory", upsertRowInList),
      voiceHistoryService.addListener("onDeleteHistory", (row) => removeRowsFromList([row])),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, []);

  useHistoryCleanUp(deleteHistoryByDurationSeconds);
}
