// @vitest-environment jsdom
import { join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import { findFilesContaining } from "../../../phone/testing/findFilesContaining";
import { renderHook } from "../../../phone/testing/renderHook";
import { TestPhone } from "../../../phone/testing/TestPhone";
import { Sqlite } from "../../../server/Sqlite";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import type { ToastController } from "../../ui/overlays/GlobalToast";

const { RECORDING, SUCCESS, ERROR, IDLE } = VoiceRecorderStatusEnum;
const HOUR_MS = 60 * 60 * 1000;
const DAY_MS = 24 * HOUR_MS;

afterEach(() => void vi.useRealTimers());

const loadModules = async () => ({
  ...(await import("./voiceHistoryState")),
  ...(await import("./voiceHistoryService")),
  ...(await import("./voiceRetryService")),
  ...(await import("../voice/dictation")),
  ...(await import("../api/securityService")),
  ...(await import("../../foundation/native/DatabaseModule")),
  ...(await import("../../foundation/settings/appSettingService")),
  ...(await import("../../foundation/storage/sharedStorageService")),
  ...(await import("../../ui/overlays/GlobalToast")),
  ...(await import("../../i18n/initI18n")),
  ...(await import("../../locales/main/localeFilesMap")),
});

/** Opens the main app with `rowCount` dictations. Their creation times count down from 1000. */
async function openApp(rowCount = 0) {
  const phone = new TestPhone();
  const app = await phone.loadInApp("main", loadModules);
  await app.initI18n(app.MAIN_LOCALE_FILES_MAP, "main");
  await app.sharedStorageService.setItem("userInfo", { auth: { user_id: "u1" } });
  const toasts: unknown[] = [];
  app.setToastController({
    show() {},
    renderVariant: (...toast: unknown[]) => void toasts.push(toast),
  } as unknown as ToastController);
  const history = app.voiceHistoryService;
  const addRow = (created_at: number) =>
    history.addHistory({ status: "transcript", user_id: "u1", created_at });
  await Promise.all(Array.from({ length: rowCount }, (_, index) => addRow(1000 - index)));
  const getState = app.useVoiceHistoryState.getState;
  const getListedTimes = () => getState().data.map((row) => row.created_at?.getTime());
  return {
    ...app,
    ...app.voiceHistoryActions,
    phone,
    history,
    toasts,
    addRow,
    getState,
    getListedTimes,
  };
}

const countDownFrom = (newest: number, count: number) =>
  Array.from({ length: count }, (_, index) => newest - index);

it("loads the history page by page, with only one request at a time", async () => {
  const { reloadHistory, loadMoreHistory, getState, getListedTimes } = await openApp(45);
  await Promise.all([reloadHistory(), reloadHistory(), loadMoreHistory()]);
  expect(getListedTimes()).toEqual(countDownFrom(1000, 20));
  expect(getState()).toMatchObject({ page: 1, totalPage: 3, totalCount: 45, hasNextPage: true });
  await Promise.all([loadMoreHistory(), reloadHistory()]);
  expect(getListedTimes()).toEqual(countDownFrom(1000, 40));
  await loadMoreHistory();
  await loadMoreHistory();
  expect(getListedTimes()).toEqual(countDownFrom(1000, 45));
  expect(getState()).toMatchObject({ page: 3, hasNextPage: false, isFetchingNextPage: false });
});

it("pagination neither skips nor repeats history rows if dictations are added or deleted between two pages", async () => {
  const { useInitVoiceHistory, deleteHistoryItem, loadMoreHistory, ...app } = await openApp(45);
  renderHook(useInitVoiceHistory);
  await expect.poll(() => app.getListedTimes()).toEqual(countDownFrom(1000, 20));
  await app.addRow(1001);
  await loadMoreHistory();
  expect(app.getListedTimes()).toEqual(countDownFrom(1001, 40));
  for (const { id } of app.getState().data.slice(0, 2)) await deleteHistoryItem(id);
  await loadMoreHistory();
  await loadMoreHistory();
  expect(app.getListedTimes()).toEqual(countDownFrom(999, 44));
});

it("discards history rows that finish loading after the user has signed out", async () => {
  const { reloadHistory, history, useVoiceHistoryState, getState, getListedTimes } =
    await openApp(3);
  const loadSpy = vi
    .spyOn(history, "getPaginationHistories")
    .mockRejectedValueOnce(new Error("full"));
  await expect(reloadHistory()).rejects.toThrow("full");
  loadSpy.mockRestore();
  const lateReload = reloadHistory();
  useVoiceHistoryState.setState(useVoiceHistoryState.getInitialState(), true);
  await lateReload;
  expect(getState()).toEqual(useVoiceHistoryState.getInitialState());
  await reloadHistory();
  expect(getListedTimes()).toEqual(countDownFrom(1000, 3));
});

it("shows the history list even if the disk is full", async () => {
  const { phone, reloadHistory, getListedTimes } = await openApp(3);
  const database = new Sqlite(join(phone.folder, "documents/talvoranDB.db"));
  database.exec(`CREATE TRIGGER full BEFORE UPDATE ON VoiceHistoryTable
    BEGIN SELECT RAISE(FAIL, 'database or disk is full'); END`);
  database.close();
  await reloadHistory();
  expect(getListedTimes()).toEqual(countDownFrom(1000, 3));
});

it("updates the history list when a dictation is added, changed or deleted", async () => {
  const { useInitVoiceHistory, history, addRow, getState, getListedTimes } = await openApp(25);
  renderHook(useInitVoiceHistory);
  await expect.poll(() => getListedTimes()).toEqual(countDownFrom(1000, 20));
  const lastRows = await history.repository.getByQuery([
    { where: "created_at", comparison: "=", value: 980 },
  ]);
  await history.updateHistoryById(lastRows[0]?.id ?? "", { refined_text: "tried again" });
  expect(getListedTimes()).toEqual(countDownFrom(1000, 20));
  const addedRow = await addRow(5000);
  const [listedRow] = getState().data;
  history.emit("onUpdateHistory", addedRow);
  expect(getState().data[0]).not.toBe(listedRow);
  expect(getState().data[0]?.raw).toEqual(listedRow?.raw);
  expect(getListedTimes()).toEqual([5000, ...countDownFrom(1000, 20)]);
  await history.deleteHistoryById(addedRow.id);
  expect(getListedTimes()).toEqual(countDownFrom(1000, 20));
});

it("shows a 'deleted' toast only if a dictation was actually deleted", async () => {
  const { deleteHistoryItem, deleteAllHistory, reloadHistory, ...app } = await openApp(21);
  await reloadHistory();
  const id = app.getState().data[0]?.id ?? "";
  expect(await deleteHistoryItem(id)).toMatchObject({ id });
  expect(await deleteHistoryItem(id)).toBeNull();
  expect(app.getListedTimes()).toEqual(countDownFrom(999, 19));
  const writeSpy = vi.spyOn(app.DatabaseModule, "write").mockRejectedValueOnce(new Error("locked"));
  await expect(deleteAllHistory()).rejects.toThrow("locked");
  writeSpy.mockRestore();
  expect(app.getListedTimes()).toEqual(countDownFrom(999, 19));
  await deleteAllHistory();
  expect(app.getState()).toEqual(app.useVoiceHistoryState.getInitialState());
  expect(app.toasts).toEqual([
    ["success", "Transcript deleted"],
    ["success", "All transcript deleted"],
  ]);
});

it("reloads the history list after every successful, failed or cancelled dictation", async () => {
  const { useInitVoiceHistory, useDictation, ...app } = await openApp(1);
  renderHook(useInitVoiceHistory);
  await expect.poll(() => app.getListedTimes()).toEqual([1000]);
  const recordingState = { status: RECORDING, audioId: "a1", refinedText: "" };
  for (const [index, [previousState, nextState]] of [
    [recordingState, { status: SUCCESS, refinedText: "Hello." }],
    [recordingState, { status: ERROR }],
    [{}, { refinedText: "It has come after all." }],
    [recordingState, { status: IDLE, audioId: "" }],
  ].entries()) {
    useDictation.setState(previousState ?? {});
    // Simulate a dictation in the keyboard. A row that is created through the repository emits no
    // events, like a row created by the keyboard.
    const created_at = 1001 + index;
    await app.history.repository.create({ status: "error", user_id: "u1", created_at });
    useDictation.setState(nextState ?? {});
    await expect.poll(() => app.getListedTimes()).toEqual(countDownFrom(created_at, index + 2));
  }
});

it("deletes expired dictations every hour once the server has confirmed the device's time", async () => {
  vi.useFakeTimers({ toFake: ["Date", "setInterval", "clearInterval"], now: 1000 + 24 * HOUR_MS });
  const { useInitVoiceHistory, ...app } = await openApp(2);
  const { unmount } = renderHook(useInitVoiceHistory);
  await expect.poll(() => app.getListedTimes()).toEqual([1000, 999]);

  await app.appSettingService.updateAppSettings({ historyDurationSeconds: 24 * HOUR_MS });
  app.securityService.updateServerTime(Date.now());
  await expect.poll(() => app.history.repository.getAll()).toEqual([]);

  const now = Date.now();
  for (const created_at of [now - HOUR_MS, now - 23 * HOUR_MS]) {
    await app.history.repository.create({ status: "transcript", user_id: "u1", created_at });
  }
  vi.advanceTimersByTime(HOUR_MS);
  await expect.poll(() => app.getListedTimes()).toEqual([now - HOUR_MS]);
  await expect.poll(() => app.history.repository.getAll()).toHaveLength(1);
  unmount();
  expect(vi.getTimerCount()).toBe(0);
});

it.each([
  ["deletes expired dictations if the user has confirmed the deletion", true, ["said today"]],
  [
    "keeps expired dictations if the user hasn't confirmed the deletion",
    false,
    ["said today", "said long ago"],
  ],
])("while the server's time is unknown, %s", async (_, isDeletionConfirmed, expectedTexts) => {
  const { phone, history, keepHistoryFor, sharedStorageService: storage, ...app } = await openApp();
  const oldTime = Date.now() - 2 * DAY_MS;
  for (const [refined_text, created_at] of [
    ["said today", Date.now()],
    ["said long ago", oldTime],
  ] as const) {
    await history.addHistory({ user_id: "u1", status: "transcript", refined_text, created_at });
  }
  await storage.setItem("keyboardInputContext", {
    textBeforeCursor: isDeletionConfirmed ? "said long ago" : "",
  });
  await keepHistoryFor(DAY_MS, isDeletionConfirmed);
  expect(app.getState().data).toHaveLength(1);
  await keepHistoryFor(-1);
  expect(app.getState().data.map((row) => row.refined_text)).toEqual(expectedTexts);
  expect(findFilesContaining(phone.folder, "said long ago")).toHaveLength(expectedTexts.length - 1);
});

it("deletes every copy of a transcript when the user deletes the dictation", async () => {
  const { phone, history, deleteHistoryItem, sharedStorageService: storage } = await openApp();
  const refined_text = "See you tomorrow.";
  const { id } = await history.addHistory({ user_id: "u1", status: "transcript", refined_text });
  await storage.setItem("keyboardInputContext", {
    hostAppBundleId: "com.example.notes",
    textBeforeCursor: refined_text,
    textAfterCursor: "",
  });
  await deleteHistoryItem(id);
  expect(findFilesContaining(phone.folder, refined_text)).toEqual([]);
  // The host app's ID is kept, because a dictation may be undone only in the app where it was
  // inserted.
  expect(await storage.getItem("keyboardInputContext")).toEqual({
    hostAppBundleId: "com.example.notes",
  });
});

it("double-tapping Retry uploads the dictation only once", async () => {
  const { history, retryHistoryItem, voiceRetryService, toasts } = await openApp();
  const row = await history.addHistory({ audio_id: "a1", user_id: "u1", status: "error" });
  const retrySpy = vi.spyOn(voiceRetryService, "retryByHistoryId");
  await Promise.all([retryHistoryItem(row.id), retryHistoryItem(row.id)]);
  expect(retrySpy).toHaveBeenCalledOnce();
  expect(JSON.stringify(toasts)).toContain("No audio file");
  await retryHistoryItem(row.id);
  expect(retrySpy).toHaveBeenCalledTimes(2);
});
