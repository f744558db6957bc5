import { existsSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import type { TestPhone } from "../../../phone/testing/phone";
import { openDictation } from "../voice/testing/openDictation";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

const load = async () => ({
  ...(await import("./recoverRecordings")),
  ...(await import("./voiceHistoryService")),
  ...(await import("../api/securityService")),
});

type App = Awaited<ReturnType<typeof openDictation>>;

/** Dictates for so many milliseconds, until the system kills the keyboard. */
async function dictateUntilKilled(
  length: number,
  before: (app: App) => Promise<unknown> = async () => {},
) {
  const app = await openDictation();
  vi.useFakeTimers({ now: Date.now() });
  await runTimersUntil(before(app));
  await runTimersUntil(app.session.startRecording());
  await advanceTime(length);
  app.session.destroy();
  return app;
}

/** The keyboard's next run has put things in order. */
async function restart(phone: TestPhone) {
  const app = await phone.run("keyboard", load);
  const { recoverRecordings, voiceHistoryService, securityService } = app;
  securityService.updateServerTime(Date.now());
  await advanceTime(1000);
  await runTimersUntil(recoverRecordings());
  const rows = await runTimersUntil(voiceHistoryService.repository.getAll());
  return rows.map(({ status, duration, audio_local_path: path }) => ({
    status,
    duration: Math.round(duration ?? 0),
    isThere: existsSync(path ?? ""),
  }));
}

/** An app that the phone can end after any of its steps. */
async function startMortal(phone: TestPhone) {
  let left = Number.POSITIVE_INFINITY;
  const bridge = phone.connect("keyboard");
  vi.spyOn(phone, "connect").mockReturnValueOnce({
    ...bridge,
    call: (...step) => (left-- > 0 ? bridge.call(...step) : new Promise(() => {})),
  });
  const app = await phone.run("keyboard", load);
  return {
    ...app,
    endAfter(steps: number) {
      left = steps;
    },
  };
}

const recordings = (phone: TestPhone) => {
  const audio = join(phone.folder, "documents/audio");
  return readdirSync(audio).map((name) => readdirSync(join(audio, name)));
};

it("a dictation that the system has killed can be sent again", async () => {
  const { phone } = await dictateUntilKilled(4200);
  expect(await restart(phone)).toEqual([{ status: "error", duration: 4, isThere: true }]);
  expect(recordings(phone)).toEqual([[expect.stringMatching(/^of-/), "record_audio.ogg"]]);
});

it("finds a recording that has no row yet, once", async () => {
  const { phone, voiceHistoryService } = await dictateUntilKilled(4200);
  await runTimersUntil(voiceHistoryService.repository.deleteAll());
  const found = [{ status: "error", duration: 4, isThere: true }];
  expect(await restart(phone)).toEqual(found);
  expect(await restart(phone)).toEqual(found);
});

it("gives it to who has spoken it, whoever is there and whatever the clock says", async () => {
  const {
    phone,
    sharedStorageService: storage,
    voiceHistoryService,
  } = await dictateUntilKilled(4200);
  const speaker = (await runTimersUntil(storage.getItem("userInfo")))?.auth?.user_id;
  await runTimersUntil(voiceHistoryService.repository.deleteAll());
  vi.setSystemTime(Date.now() - 2 * HOUR);
  const next = { refresh_token: "", user_id: "next", email: "", login_time: Date.now() };
  await runTimersUntil(storage.setItem("userInfo", { auth: next } as never));
  await restart(phone);
  const later = await phone.run("keyboard", load);
  const rows = await runTimersUntil(later.voiceHistoryService.repository.getAll());
  expect(rows.map(({ user_id }) => user_id)).toEqual([speaker]);
});

it("leaves neither row nor sound of what nobody can have said", async () => {
  const { phone } = await dictateUntilKilled(300);
  expect(await restart(phone)).toEqual([]);
  expect(recordings(phone)).toEqual([]);
});

it("drops a row whose recording is gone", async () => {
  const { phone } = await dictateUntilKilled(4200);
  rmSync(join(phone.folder, "documents/audio"), { recursive: true });
  expect(await restart(phone)).toEqual([]);
});

it.each<[string, (app: App) => Promise<unknown>]>([
  ["into a password field", (app) => app.storeKeyboardInputContext({ keyboardType: 7 })],
  [
    "while no history was kept",
    async ({ appSettingService }) => {
      await appSettingService.updateAppSettings({ historyDurationSeconds: 0 });
    },
  ],
])("takes up nothing that was said %s", async (_, before) => {
  const app = await dictateUntilKilled(4200, before);
  expect(await runTimersUntil(app.voiceHistoryService.repository.getAll())).toEqual([]);
  await runTimersUntil(app.appSettingService.updateAppSettings({ historyDurationSeconds: -1 }));
  expect(await restart(app.phone)).toEqual([]);
  expect(recordings(app.phone)).toEqual([]);
});

it("a dictation that was deleted while it ran does not come back", async () => {
  const { phone, session, voiceHistoryService } = await dictateUntilKilled(4200);
  expect(session.state.status).toBe("recording");
  await runTimersUntil(voiceHistoryService.deleteAllHistory());
  expect(recordings(phone)).toHaveLength(1);
  expect(await restart(phone)).toEqual([]);
  expect(recordings(phone)).toEqual([]);
});

it("a sound that nobody has missed for a day goes", async () => {
  const { phone, voiceHistoryService } = await dictateUntilKilled(4200);
  await runTimersUntil(voiceHistoryService.repository.deleteAll());
  vi.setSystemTime(Date.now() + 2 * DAY);
  expect(await restart(phone)).toEqual([]);
  expect(recordings(phone)).toEqual([]);
});

it("what an older version has left without an end was silent", async () => {
  const { phone, voiceHistoryService } = await dictateUntilKilled(4200);
  const { repository } = voiceHistoryService;
  await runTimersUntil(repository.updateByQuery([], { app_version: "1.0.0" }));
  expect(await restart(phone)).toMatchObject([{ status: null }]);
});

it("what is being deleted does not come back when the app ends, at whatever step", async () => {
  const { phone } = await dictateUntilKilled(1500);
  await restart(phone);
  const readIds = async () => {
    const { voiceHistoryService } = await phone.run("keyboard", load);
    return (await runTimersUntil(voiceHistoryService.repository.getAll())).map(({ id }) => id);
  };
  const ids = await readIds();
  expect(ids).toHaveLength(1);
  for (let steps = 1, left = ids; left.length > 0; steps++) {
    const { voiceHistoryService, endAfter } = await startMortal(phone);
    endAfter(steps);
    voiceHistoryService.deleteAllHistory();
    await advanceTime(2000);
    await restart(phone);
    left = await readIds();
    expect(ids).toEqual(expect.arrayContaining(left));
  }
});
