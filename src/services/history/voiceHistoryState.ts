import { useEffect } from "react";
import type { VoiceRecorderStateRecord } from "../../foundation/native/stored/VoiceRecorderStateRecord";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { appSettingsActions } from "../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { t } from "../../i18n/i18n";
import { GlobalToast } from "../../ui/overlays/GlobalToast";
import { createPerUserStore } from "../auth/accountStore";
import { isCurrentUser } from "../auth/authChanges";
import { readUserInfo } from "../auth/userInfo";
import { isDictationActive } from "../voice/dictation";
import { useVoiceRecorderState } from "../voice/voiceRecorderStore";
import { cleanHistory, useHistoryCleanUp } from "./cleanHistory";
import { deleteTextCopies } from "./deleteTextCopies";
import { removeUnlisted } from "./removeHistory";
import { KEEP_NOTHING } from "./retention";
import { VoiceHistoryModel } from "./VoiceHistoryModel";
import { voiceHistoryService } from "./voiceHistoryService";
import { voiceRetryService } from "./voiceRetryService";

const { ERROR } = VoiceRecorderStatusEnum;
const PAGE_SIZE = 20;
/** So many rows are read again when somebody comes back; older ones hardly change. */
const RENEWED = 200;

/** What the list shows. The texts around a dictation are read when somebody asks for them. */
const LISTED = [
  "created_at",
  "updated_at",
  "audio_id",
  "status",
  "refined_text",
  "audio_local_path",
  "user_id",
] as const;

export interface VoiceHistoryState {
  /** Newest first. */
  data: VoiceHistoryModel[];
  /** The last page that was read, and what that reading told. */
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
let loads = 0;
/** Somebody has asked for what is new while others were read: it may have come since. */
let isOutdated = false;

/** Reads rows; a call while others are read is dropped. */
async function load(
  flag: "isRefreshing" | "isFetchingNextPage",
  page: number,
  pageSize: number,
  place: (found: VoiceHistoryModel[], held: VoiceHistoryModel[]) => VoiceHistoryModel[],
): Promise<void> {
  if (getState().isRefreshing || getState().isFetchingNextPage) return;
  const load = ++loads;
  // Whoever signs out or deletes everything resets the state; the answer is then of no use.
  const isWanted = () => load === loads && getState()[flag];
  setState({ [flag]: true });
  try {
    const found = await voiceHistoryService.getPaginationHistories({
      page,
      pageSize,
      sortKey: "created_at",
      sortOrder: "desc",
      names: LISTED,
    });
    if (!isWanted()) return;
    const data = place(found.data, getState().data);
    setState({
      data,
      page: Math.max(1, Math.ceil(data.length / PAGE_SIZE)),
      totalPage: Math.ceil(found.totalCount / PAGE_SIZE),
      totalCount: found.totalCount,
      hasNextPage: found.totalCount > data.length,
      [flag]: false,
    });
  } finally {
    if (isWanted()) setState({ [flag]: false });
  }
  if (isOutdated) await reloadHistory();
}

/** Whoever comes back from another app finds the list where they left it, with what is new in front. */
async function reloadHistory(): Promise<void> {
  isOutdated = getState().isRefreshing || getState().isFetchingNextPage;
  if (isOutdated) return;
  const pages = Math.ceil(Math.min(getState().data.length, RENEWED) / PAGE_SIZE);
  const pageSize = Math.max(1, pages) * PAGE_SIZE;
  await load("isRefreshing", 1, pageSize, (found, held) => {
    const known = new Map(held.slice(0, 2 * RENEWED).map((row) => [row.id, row]));
    // A list redraws only what is a new object.
    const rows = found.map((row) => {
      const before = known.get(row.id);
      return before && LISTED.every((name) => before.raw[name] === row.raw[name]) ? before : row;
    });
    const last = found.at(-1);
    if (!last || found.length < pageSize || !known.has(last.id)) return rows;
    return [...rows, ...held.slice(held.findIndex(({ id }) => id === last.id) + 1)];
  });
}

async function loadMoreHistory(): Promise<void> {
  if (!getState().hasNextPage) return;
  // Rows have come and gone since the last page: what counts is how many are held.
  const page = Math.floor(getState().data.length / PAGE_SIZE) + 1;
  await load("isFetchingNextPage", page, PAGE_SIZE, (found, held) => {
    const end = timeOf(held.at(-1));
    const lastOnes = new Set(held.slice(-PAGE_SIZE).map(({ id }) => id));
    return [...held, ...found.filter((row) => timeOf(row) <= end && !lastOnes.has(row.id))];
  });
}

const timeOf = (row?: VoiceHistoryModel) => Number(row?.raw.created_at ?? 0);

async function deleteHistoryItem(id: string): Promise<VoiceHistoryModel | null> {
  await deleteTextCopies();
  const row = await voiceHistoryService.deleteHistoryById(id);
  if (!row) return null;
  removeRows([row]);
  GlobalToast.success(t("history__delete__success"));
  return row;
}

async function deleteHistoryByDurationSeconds(reload = true): Promise<void> {
  removeRows(await cleanHistory());
  if (reload) await reloadHistory();
}

/** The choice of who is signed in. What is older goes at once where they have agreed to that. */
async function keepHistoryFor(duration: number, isAgreed = false): Promise<void> {
  const userId = (await readUserInfo())?.auth?.user_id ?? "";
  await appSettingsActions.updateAppSettings((settings) => ({
    ...settings,
    historyDurationByUser: { ...settings.historyDurationByUser, [userId]: duration },
  }));
  if (duration === KEEP_NOTHING) await voiceHistoryService.deleteAllHistory();
  else if (isAgreed) await removeUnlisted();
  await deleteHistoryByDurationSeconds();
}

async function deleteAllHistory(): Promise<void> {
  await voiceHistoryService.deleteAllHistory();
  setState(getInitialState(), true);
  GlobalToast.success(t("history__delete_all__success"));
}

const retrying = new Set<string>();

/** Two quick taps send a recording once. */
async function retryHistoryItem(id: string): Promise<void> {
  if (retrying.has(id)) return;
  retrying.add(id);
  const result = await voiceRetryService.retryByHistoryId(id).finally(() => retrying.delete(id));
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

function upsertRow(row: VoiceHistoryModel): void {
  // Its text may have come after its speaker has signed out.
  if (!isCurrentUser(row.user_id)) return;
  const { data, hasNextPage } = getState();
  const listed = new VoiceHistoryModel(
    Object.fromEntries(["id", ...LISTED].map((name) => [name, row.raw[name] ?? null])),
  );
  const held = data.findIndex(({ id }) => id === row.id);
  if (held >= 0) {
    setState({ data: data.with(held, listed) });
    return;
  }
  const older = data.findIndex((each) => timeOf(each) <= timeOf(row));
  // Further down it comes with its page.
  if (older < 0 && hasNextPage) return;
  setState({ data: data.toSpliced(older < 0 ? data.length : older, 0, listed) });
}

function removeRows(rows: VoiceHistoryModel[]): void {
  const ids = new Set(rows.map(({ id }) => id));
  const data = getState().data.filter(({ id }) => !ids.has(id));
  if (data.length < getState().data.length) setState({ data });
}

/** Names the dictation that has ended last. Its text may come after it has failed. */
const lastEndOf = (now: VoiceRecorderStateRecord) =>
  isDictationActive(now) ? null : now.audioId + ((now.status === ERROR && now.refinedText) || "");

/** Keeps the list and the stored history up to date while its component is mounted. */
export function useInitVoiceHistory(): void {
  const lastEnd = useVoiceRecorderState(lastEndOf);

  useEffect(() => {
    // The keyboard's dictations reach this app's list only by reading again.
    if (lastEnd !== null) fireAndForget(reloadHistory());
  }, [lastEnd]);

  useEffect(() => {
    const subscriptions = [
      voiceHistoryService.addListener("onCreateHistory", upsertRow),
      voiceHistoryService.addListener("onUpdateHistory", upsertRow),
      voiceHistoryService.addListener("onDeleteHistory", (row) => removeRows([row])),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, []);

  useHistoryCleanUp(deleteHistoryByDurationSeconds);
}
