// @vitest-environment jsdom
import { join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import { filesWith } from "../../../phone/testing/filesWith";
import { TestPhone } from "../../../phone/testing/phone";
import { renderHook } from "../../../phone/testing/renderHook";
import { Sqlite } from "../../../server/Sqlite";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import type { ToastHost } from "../../ui/overlays/GlobalToast";

const { RECORDING, SUCCESS, ERROR, IDLE } = VoiceRecorderStatusEnum;
const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

afterEach(() => void vi.useRealTimers());

const load = async () => ({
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

/** The main app with so many dictations, the newest spoken at 1000, the next one at 999 … */
async function start(rows = 0) {
  const phone = new TestPhone();
  const app = await phone.run("main", load);
  await app.initI18n(app.MAIN_LOCALE_FILES_MAP, "main");
  await app.sharedStorageService.setItem("userInfo", { auth: { user_id: "u1" } });
  const toasts: unknown[] = [];
  app.setToastHost({
    show() {},
    renderVariant: (...toast: unknown[]) => void toasts.push(toast),
  } as unknown as ToastHost);
  const history = app.voiceHistoryService;
  const add = (created_at: number) =>
    history.addHistory({ status: "transcript", user_id: "u1", created_at });
  await Promise.all(Array.from({ length: rows }, (_, index) => add(1000 - index)));
  const state = app.useVoiceHistoryState.getState;
  const times = () => state().data.map((row) => row.created_at?.getTime());
  return { ...app, ...app.voiceHistoryActions, phone, history, toasts, add, state, times };
}

const from = (newest: number, rows: number) =>
  Array.from({ length: rows }, (_, index) => newest - index);

it("reads page after page, one at a time", async () => {
  const { reloadHistory, loadMoreHistory, state, times } = await start(45);
  await Promise.all([reloadHistory(), reloadHistory(), loadMoreHistory()]);
  expect(times()).toEqual(from(1000, 20));
  expect(state()).toMatchObject({ page: 1, totalPage: 3, totalCount: 45, hasNextPage: true });
  await Promise.all([loadMoreHistory(), reloadHistory()]);
  expect(times()).toEqual(from(1000, 40));
  await loadMoreHistory();
  await loadMoreHistory();
  expect(times()).toEqual(from(1000, 45));
  expect(state()).toMatchObject({ page: 3, hasNextPage: false, isFetchingNextPage: false });
});

it("neither skips nor repeats a row when others come or go between two pages", async () => {
  const { useInitVoiceHistory, deleteHistoryItem, loadMoreHistory, ...app } = await start(45);
  renderHook(useInitVoiceHistory);
  await expect.poll(() => app.times()).toEqual(from(1000, 20));
  await app.add(1001);
  await loadMoreHistory();
  expect(app.times()).toEqual(from(1001, 40));
  for (const { id } of app.state().data.slice(0, 2)) await deleteHistoryItem(id);
  await loadMoreHistory();
  await loadMoreHistory();
  expect(app.times()).toEqual(from(999, 44));
});

it("can read again after a failure, and drops an answer that comes after the sign-out", async () => {
  const { reloadHistory, history, useVoiceHistoryState, state, times } = await start(3);
  const read = vi.spyOn(history, "getPaginationHistories").mockRejectedValueOnce(new Error("full"));
  await expect(reloadHistory()).rejects.toThrow("full");
  read.mockRestore();
  const late = reloadHistory();
  useVoiceHistoryState.setState(useVoiceHistoryState.getInitialState(), true);
  await late;
  expect(state()).toEqual(useVoiceHistoryState.getInitialState());
  await reloadHistory();
  expect(times()).toEqual(from(1000, 3));
});

it("shows the list when nothing can be written any more", async () => {
  const { phone, reloadHistory, times } = await start(3);
  const file = new Sqlite(join(phone.folder, "documents/talvoranDB.db"));
  file.exec(`CREATE TRIGGER full BEFORE UPDATE ON VoiceHistoryTable
    BEGIN SELECT RAISE(FAIL, 'database or disk is full'); END`);
  file.close();
  await reloadHistory();
  expect(times()).toEqual(from(1000, 3));
});

it("follows what this app adds, changes and removes", async () => {
  const { useInitVoiceHistory, history, add, state, times } = await start(25);
  renderHook(useInitVoiceHistory);
  await expect.poll(() => times()).toEqual(from(1000, 20));
  const old = await history.repository.getByQuery([{ where: "created_at", is: "=", value: 980 }]);
  await history.updateHistoryById(old[0]?.id ?? "", { refined_text: "tried again" });
  expect(times()).toEqual(from(1000, 20));
  const added = await add(5000);
  const [listed] = state().data;
  history.emit("onUpdateHistory", added);
  expect(state().data[0]).not.toBe(listed);
  expect(state().data[0]?.raw).toEqual(listed?.raw);
  expect(times()).toEqual([5000, ...from(1000, 20)]);
  await history.deleteHistoryById(added.id);
  expect(times()).toEqual(from(1000, 20));
});

it("says what was deleted, and nothing when nothing was", async () => {
  const { deleteHistoryItem, deleteAllHistory, reloadHistory, ...app } = await start(21);
  await reloadHistory();
  const id = app.state().data[0]?.id ?? "";
  expect(await deleteHistoryItem(id)).toMatchObject({ id });
  expect(await deleteHistoryItem(id)).toBeNull();
  expect(app.times()).toEqual(from(999, 19));
  const deletion = vi.spyOn(app.DatabaseModule, "write").mockRejectedValueOnce(new Error("locked"));
  await expect(deleteAllHistory()).rejects.toThrow("locked");
  deletion.mockRestore();
  expect(app.times()).toEqual(from(999, 19));
  await deleteAllHistory();
  expect(app.state()).toEqual(app.useVoiceHistoryState.getInitialState());
  expect(app.toasts).toEqual([
    ["success", "Transcript deleted"],
    ["success", "All transcript deleted"],
  ]);
});

it("reads again after each dictation, however it ends", async () => {
  const { useInitVoiceHistory, useDictation, ...app } = await start(1);
  renderHook(useInitVoiceHistory);
  await expect.poll(() => app.times()).toEqual([1000]);
  const recording = { status: RECORDING, audioId: "a1", refinedText: "" };
  for (const [index, [before, after]] of [
    [recording, { status: SUCCESS, refinedText: "Hello." }],
    [recording, { status: ERROR }],
    [{}, { refinedText: "It has come after all." }],
    [recording, { status: IDLE, audioId: "" }],
  ].entries()) {
    useDictation.setState(before ?? {});
    // The keyboard's rows come without an event.
    const created_at = 1001 + index;
    await app.history.repository.create({ status: "error", user_id: "u1", created_at });
    useDictation.setState(after ?? {});
    await expect.poll(() => app.times()).toEqual(from(created_at, index + 2));
  }
});

it("drops what is too old once the date is known, and every hour", async () => {
  vi.useFakeTimers({ toFake: ["Date", "setInterval", "clearInterval"], now: 1000 + 24 * HOUR });
  const { useInitVoiceHistory, ...app } = await start(2);
  const { unmount } = renderHook(useInitVoiceHistory);
  await expect.poll(() => app.times()).toEqual([1000, 999]);

  await app.appSettingService.updateAppSettings({ historyDurationSeconds: 24 * HOUR });
  app.securityService.updateServerTime(Date.now());
  await expect.poll(() => app.history.repository.getAll()).toEqual([]);

  const now = Date.now();
  for (const created_at of [now - HOUR, now - 23 * HOUR]) {
    await app.history.repository.create({ status: "transcript", user_id: "u1", created_at });
  }
  vi.advanceTimersByTime(HOUR);
  await expect.poll(() => app.times()).toEqual([now - HOUR]);
  await expect.poll(() => app.history.repository.getAll()).toHaveLength(1);
  unmount();
  expect(vi.getTimerCount()).toBe(0);
});

it.each([
  ["what somebody has agreed to lose is gone", true, ["said today"]],
  ["nothing else is", false, ["said today", "said long ago"]],
])("before the server has told its time, %s", async (_, isAgreed, left) => {
  const { phone, history, keepHistoryFor, sharedStorageService: storage, ...app } = await start();
  const old = Date.now() - 2 * DAY;
  for (const [refined_text, created_at] of [
    ["said today", Date.now()],
    ["said long ago", old],
  ] as const) {
    await history.addHistory({ user_id: "u1", status: "transcript", refined_text, created_at });
  }
  await storage.setItem("keyboardInputContext", {
    textBeforeCursor: isAgreed ? "said long ago" : "",
  });
  await keepHistoryFor(DAY, isAgreed);
  expect(app.state().data).toHaveLength(1);
  await keepHistoryFor(-1);
  expect(app.state().data.map((row) => row.refined_text)).toEqual(left);
  expect(filesWith(phone.folder, "said long ago")).toHaveLength(left.length - 1);
});

it("leaves no copy of the words of a dictation that is deleted", async () => {
  const { phone, history, deleteHistoryItem, sharedStorageService: storage } = await start();
  const refined_text = "See you tomorrow.";
  const { id } = await history.addHistory({ user_id: "u1", status: "transcript", refined_text });
  await storage.setItem("keyboardInputContext", {
    hostAppBundleId: "com.example.notes",
    textBeforeCursor: refined_text,
    textAfterCursor: "",
  });
  await deleteHistoryItem(id);
  expect(filesWith(phone.folder, refined_text)).toEqual([]);
  // Whoever writes in another app next cannot take back there what was written here.
  expect(await storage.getItem("keyboardInputContext")).toEqual({
    hostAppBundleId: "com.example.notes",
  });
});

it("sends a dictation once for two taps, and says what went wrong", async () => {
  const { history, retryHistoryItem, voiceRetryService, toasts } = await start();
  const row = await history.addHistory({ audio_id: "a1", user_id: "u1", status: "error" });
  const send = vi.spyOn(voiceRetryService, "retryByHistoryId");
  await Promise.all([retryHistoryItem(row.id), retryHistoryItem(row.id)]);
  expect(send).toHaveBeenCalledOnce();
  expect(JSON.stringify(toasts)).toContain("No audio file");
  await retryHistoryItem(row.id);
  expect(send).toHaveBeenCalledTimes(2);
});
