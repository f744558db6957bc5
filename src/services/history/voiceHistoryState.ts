import { useEffect } from "react";
import { TIME_UNITS } from "../../foundation/configConstants";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { IS_ANDROID } from "../../foundation/platformConstants";
import { appSettingService } from "../../foundation/settings/appSettingService";
import { t } from "../../i18n/i18n";
import { GlobalToast } from "../../ui/overlays/GlobalToast";
import { accountStore } from "../account/accountStore";
import { isOfPerson } from "../account/personChanges";
import { useVoiceRecorderState } from "../voice/voiceRecorderStore";
import { VoiceHistoryModel } from "./VoiceHistoryModel";
import { voiceHistoryService } from "./voiceHistoryService";
import { voiceRetryService } from "./voiceRetryService";

const PAGE_SIZE = 20;
/** Recordings go before their rows do: they take the room. */
const KEEP_AUDIO = 45 * TIME_UNITS.DAY;
const AUDIO_BATCH_SIZE = 20;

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

export const useVoiceHistoryState = accountStore<VoiceHistoryState>({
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

/** Reads one page; a call while another page is read is dropped. */
async function load(
  flag: "isRefreshing" | "isFetchingNextPage",
  page: number,
  place: (found: VoiceHistoryModel[], held: VoiceHistoryModel[]) => VoiceHistoryModel[],
): Promise<void> {
  if (getState().isRefreshing || getState().isFetchingNextPage) return;
  const load = ++loads;
  // Whoever signs out or deletes everything resets the state; the answer is then of no use.
  const isWanted = () => load === loads && getState()[flag];
  setState({ [flag]: true });
  try {
    // On a full disk that cannot be written, and the list is where room can be made.
    if (flag === "isRefreshing")
      await voiceHistoryService.endInterruptedHistories().catch(complain);
    const { data, ...counts } = await voiceHistoryService.getPaginationHistories({
      page,
      pageSize: PAGE_SIZE,
      sortKey: "created_at",
      sortOrder: "desc",
    });
    if (!isWanted()) return;
    setState({
      ...counts,
      data: place(data, getState().data),
      hasNextPage: counts.totalPage > counts.page,
      [flag]: false,
    });
  } finally {
    if (isWanted()) setState({ [flag]: false });
  }
}

async function reloadHistory(): Promise<void> {
  await load("isRefreshing", 1, (found) => found);
}

async function loadMoreHistory(): Promise<void> {
  if (!getState().hasNextPage) return;
  // Rows have come and gone since the last page: what counts is how many are held.
  const page = Math.floor(getState().data.length / PAGE_SIZE) + 1;
  await load("isFetchingNextPage", page, (found, held) => {
    const known = new Set(held.map(({ id }) => id));
    return [...held, ...found.filter(({ id }) => !known.has(id))];
  });
}

async function deleteHistoryItem(id: string): Promise<VoiceHistoryModel | null> {
  const row = await voiceHistoryService.deleteHistoryById(id);
  if (!row) return null;
  removeRow(row);
  GlobalToast.success(t("history__delete__success"));
  return row;
}

/** Removes what the user's setting no longer keeps, and old recordings. */
async function deleteHistoryByDurationSeconds(reload = true) {
  const { historyDurationSeconds } = await appSettingService.getAppSettings();
  const result = await voiceHistoryService.deleteHistoryByDurationSeconds(historyDurationSeconds);
  if (reload) await reloadHistory();
  inBackground(voiceHistoryService.deleteHistoryAudioFiles(KEEP_AUDIO, AUDIO_BATCH_SIZE));
  return result;
}

async function deleteAllHistory(): Promise<boolean> {
  const isDeleted = await voiceHistoryService.deleteAllHistory();
  if (isDeleted) {
    setState(getInitialState(), true);
    GlobalToast.success(t("history__delete_all__success"));
  }
  return isDeleted;
}

async function retryHistoryItem(id: string): Promise<void> {
  const result = await voiceRetryService.retryByHistoryId(id);
  if (!result.success && result.errorDetails.message) {
    GlobalToast.error(result.errorDetails.message);
  }
}

export const voiceHistoryActions = {
  reloadHistory,
  loadMoreHistory,
  getHistoryItem: (id: string) => voiceHistoryService.getHistoryById(id),
  deleteHistoryItem,
  deleteHistoryByDurationSeconds,
  deleteAllHistory,
  retryHistoryItem,
};

function upsertRow(row: VoiceHistoryModel): void {
  // Its text may have come after its speaker has signed out.
  if (!isOfPerson(row.user_id)) return;
  const { data } = getState();
  const isListed = data.some(({ id }) => id === row.id);
  // A list redraws only what is a new object.
  const renew = (held: VoiceHistoryModel) => (held === row ? new VoiceHistoryModel(row.raw) : row);
  setState({
    data: isListed ? data.map((held) => (held.id === row.id ? renew(held) : held)) : [row, ...data],
  });
}

function removeRow(row: VoiceHistoryModel): void {
  const data = getState().data.filter(({ id }) => id !== row.id);
  if (data.length < getState().data.length) setState({ data });
}

/** Keeps the list and the stored history up to date while its component is mounted. */
export function useInitVoiceHistory(): void {
  const status = useVoiceRecorderState((state) => state.status);

  useEffect(() => {
    // The keyboard's dictations reach this app's list only by reading again.
    if (IS_ANDROID && status === VoiceRecorderStatusEnum.SUCCESS) inBackground(reloadHistory());
  }, [status]);

  useEffect(() => {
    inBackground(reloadHistory());
    inBackground(deleteHistoryByDurationSeconds(false));
    const timer = setInterval(
      () => inBackground(deleteHistoryByDurationSeconds()),
      TIME_UNITS.HOUR,
    );
    const subscriptions = [
      voiceHistoryService.addListener("onCreateHistory", upsertRow),
      voiceHistoryService.addListener("onUpdateHistory", upsertRow),
      voiceHistoryService.addListener("onDeleteHistory", removeRow),
    ];
    return () => {
      clearInterval(timer);
      for (const subscription of subscriptions) subscription.remove();
    };
  }, []);
}

function inBackground(task: Promise<unknown>): void {
  task.catch(complain);
}

function complain(error: unknown): void {
  console.error("The history could not be brought up to date:", error);
}
