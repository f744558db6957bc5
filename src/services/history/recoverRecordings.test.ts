import { existsSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import type { TestPhone } from "../../../phone/testing/TestPhone";
import { openDictation } from "../voice/testing/openDictation";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const HOUR_MS = 60 * 60 * 1000;
const DAY_MS = 24 * HOUR_MS;

const loadModules = async () => ({
  ...(await import("./recoverRecordings")),
  ...(await import("./voiceHistoryService")),
  ...(await import("../api/securityService")),
});

type DictationApp = Awaited<ReturnType<typeof openDictation>>;

/** Dictates for `durationMs`, then simulates that Android kills the keyboard's process. */
async function dictateUntilKilled(
  durationMs: number,
  prepare: (app: DictationApp) => Promise<unknown> = async () => {},
) {
  const app = await openDictation();
  vi.useFakeTimers({ now: Date.now() });
  await runTimersUntil(prepare(app));
  await runTimersUntil(app.voiceRecorder.startRecording());
  await advanceTime(durationMs);
  app.voiceRecorder.destroy();
  return app;
}

/** Starts the keyboard again, recovers its recordings and returns the history rows. */
async function restartKeyboard(phone: TestPhone) {
  const app = await phone.loadInApp("keyboard", loadModules);
  const { recoverRecordings, voiceHistoryService, securityService } = app;
  securityService.updateServerTime(Date.now());
  await advanceTime(1000);
  await runTimersUntil(recoverRecordings());
  const rows = await runTimersUntil(voiceHistoryService.repository.getAll());
  return rows.map(({ status, duration, audio_local_path: path }) => ({
    status,
    duration: Math.round(duration ?? 0),
    hasAudioFile: existsSync(path ?? ""),
  }));
}

/**
 * Starts a keyboard that can be killed. After `killAfter(n)`, only the next n native calls return.
 */
async function startKillableKeyboard(phone: TestPhone) {
  let remainingCalls = Number.POSITIVE_INFINITY;
  const bridge = phone.connect("keyboard");
  vi.spyOn(phone, "connect").mockReturnValueOnce({
    ...bridge,
    call: (...args) => (remainingCalls-- > 0 ? bridge.call(...args) : new Promise(() => {})),
  });
  const app = await phone.loadInApp("keyboard", loadModules);
  return {
    ...app,
    killAfter(callCount: number) {
      remainingCalls = callCount;
    },
  };
}

const listRecordingFiles = (phone: TestPhone) => {
  const audioFolder = join(phone.folder, "documents/audio");
  return readdirSync(audioFolder).map((name) => readdirSync(join(audioFolder, name)));
};

it("recovers an interrupted dictation into the history after Android has killed the keyboard", async () => {
  const { phone } = await dictateUntilKilled(4200);
  expect(await restartKeyboard(phone)).toEqual([
    { status: "error", duration: 4, hasAudioFile: true },
  ]);
  expect(listRecordingFiles(phone)).toEqual([[expect.stringMatching(/^of-/), "record_audio.ogg"]]);
});

it("creates exactly one history row for a recovered recording that has none", async () => {
  const { phone, voiceHistoryService } = await dictateUntilKilled(4200);
  await runTimersUntil(voiceHistoryService.repository.deleteAll());
  const recoveredRows = [{ status: "error", duration: 4, hasAudioFile: true }];
  expect(await restartKeyboard(phone)).toEqual(recoveredRows);
  expect(await restartKeyboard(phone)).toEqual(recoveredRows);
});

it("assigns a recovered recording to the user who made it, even if another user is signed in", async () => {
  const {
    phone,
    sharedStorageService: storage,
    voiceHistoryService,
  } = await dictateUntilKilled(4200);
  const speakerId = (await runTimersUntil(storage.getItem("userInfo")))?.auth?.user_id;
  await runTimersUntil(voiceHistoryService.repository.deleteAll());
  vi.setSystemTime(Date.now() - 2 * HOUR_MS);
  const nextAuth = { refresh_token: "", user_id: "next", email: "", login_time: Date.now() };
  await runTimersUntil(storage.setItem("userInfo", { auth: nextAuth } as never));
  await restartKeyboard(phone);
  const restartedKeyboard = await phone.loadInApp("keyboard", loadModules);
  const rows = await runTimersUntil(restartedKeyboard.voiceHistoryService.repository.getAll());
  expect(rows.map(({ user_id }) => user_id)).toEqual([speakerId]);
});

it("deletes an interrupted recording that is shorter than half a second", async () => {
  const { phone } = await dictateUntilKilled(300);
  expect(await restartKeyboard(phone)).toEqual([]);
  expect(listRecordingFiles(phone)).toEqual([]);
});

it("deletes the history row of an interrupted dictation if its audio file is missing", async () => {
  const { phone } = await dictateUntilKilled(4200);
  rmSync(join(phone.folder, "documents/audio"), { recursive: true });
  expect(await restartKeyboard(phone)).toEqual([]);
});

it.each<[string, (app: DictationApp) => Promise<unknown>]>([
  ["into a password field", (app) => app.storeKeyboardInputContext({ keyboardType: 7 })],
  [
    "that was made while the history was turned off",
    async ({ appSettingService }) => {
      await appSettingService.updateAppSettings({ historyDurationSeconds: 0 });
    },
  ],
])("deletes the recording of an interrupted dictation %s", async (_, prepare) => {
  const app = await dictateUntilKilled(4200, prepare);
  expect(await runTimersUntil(app.voiceHistoryService.repository.getAll())).toEqual([]);
  await runTimersUntil(app.appSettingService.updateAppSettings({ historyDurationSeconds: -1 }));
  expect(await restartKeyboard(app.phone)).toEqual([]);
  expect(listRecordingFiles(app.phone)).toEqual([]);
});

it("doesn't recover a dictation if the user deleted the history during the recording", async () => {
  const { phone, voiceRecorder, voiceHistoryService } = await dictateUntilKilled(4200);
  expect(voiceRecorder.state.status).toBe("recording");
  await runTimersUntil(voiceHistoryService.deleteAllHistory());
  expect(listRecordingFiles(phone)).toHaveLength(1);
  expect(await restartKeyboard(phone)).toEqual([]);
  expect(listRecordingFiles(phone)).toEqual([]);
});

it("deletes a recording without a history row if it is more than a day old", async () => {
  const { phone, voiceHistoryService } = await dictateUntilKilled(4200);
  await runTimersUntil(voiceHistoryService.repository.deleteAll());
  vi.setSystemTime(Date.now() + 2 * DAY_MS);
  expect(await restartKeyboard(phone)).toEqual([]);
  expect(listRecordingFiles(phone)).toEqual([]);
});

it("doesn't change history rows that an older app version saved without a status", async () => {
  const { phone, voiceHistoryService } = await dictateUntilKilled(4200);
  const { repository } = voiceHistoryService;
  await runTimersUntil(repository.updateByQuery([], { app_version: "1.0.0" }));
  expect(await restartKeyboard(phone)).toMatchObject([{ status: null }]);
});

it("deleted dictations don't reappear if the keyboard is killed during the deletion", async () => {
  const { phone } = await dictateUntilKilled(1500);
  await restartKeyboard(phone);
  const readIds = async () => {
    const { voiceHistoryService } = await phone.loadInApp("keyboard", loadModules);
    return (await runTimersUntil(voiceHistoryService.repository.getAll())).map(({ id }) => id);
  };
  const ids = await readIds();
  expect(ids).toHaveLength(1);
  for (let callCount = 1, remainingIds = ids; remainingIds.length > 0; callCount++) {
    const { voiceHistoryService, killAfter } = await startKillableKeyboard(phone);
    killAfter(callCount);
    voiceHistoryService.deleteAllHistory();
    await advanceTime(2000);
    await restartKeyboard(phone);
    remainingIds = await readIds();
    expect(ids).toEqual(expect.arrayContaining(remainingIds));
  }
});

it("a deleted dictation doesn't reappear if its audio files couldn't be deleted at first", async () => {
  const { phone } = await dictateUntilKilled(1500);
  expect(await restartKeyboard(phone)).toHaveLength(1);
  const { voiceHistoryService } = await phone.loadInApp("keyboard", loadModules);
  phone.failCallsFor(10_000, "FileSystemModule.remove");
  await runTimersUntil(voiceHistoryService.deleteAllHistory());
  expect(listRecordingFiles(phone)).toHaveLength(1);
  await advanceTime(10_000);
  expect(await restartKeyboard(phone)).toEqual([]);
  expect(listRecordingFiles(phone)).toEqual([]);
});
