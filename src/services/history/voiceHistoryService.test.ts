import { existsSync, mkdirSync, readdirSync, utimesSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { AppName } from "../../../phone/contract";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { filesWith } from "../../../phone/testing/filesWith";
import { TestPhone } from "../../../phone/testing/phone";
import { Sqlite } from "../../../server/Sqlite";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import type { StartAudioMessage } from "../voice/startAudioMessage";
import type { VoiceHistoryModel } from "./VoiceHistoryModel";

const NOW = new Date("2026-01-07T12:00:00").getTime();
const DAY = 24 * 60 * 60 * 1000;
const { TRANSCRIPT, COMMAND } = VoiceSessionModeEnum;

beforeEach(() => void vi.useFakeTimers({ now: NOW, toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

async function start(phone = new TestPhone(), app: AppName = "main") {
  const loaded = await phone.run(app, async () => ({
    history: (await import("./voiceHistoryService")).voiceHistoryService,
    actions: (await import("./voiceHistoryState")).voiceHistoryActions,
    settings: (await import("../../foundation/settings/appSettingService")).appSettingService,
    shared: (await import("../../foundation/storage/sharedStorageService")).sharedStorageService,
    bus: (await import("../../foundation/darwinEventBusService")).darwinEventBusService,
    security: (await import("../api/securityService")).securityService,
  }));
  loaded.security.updateServerTime(NOW);
  await loaded.shared.setItem("userInfo", { auth: { user_id: "u1" } });
  const events: [string, VoiceHistoryModel][] = [];
  for (const name of ["onCreateHistory", "onUpdateHistory", "onDeleteHistory"] as const) {
    loaded.history.addListener(name, (row) => events.push([name, row]));
  }
  const audio = join(phone.folder, "documents/audio");
  /** Lays a recording into a folder of its own, and gives its path. */
  const record = (name: string, age = 0) => {
    const path = join(audio, name, "record_audio.ogg");
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, "sound");
    utimesSync(dirname(path), new Date(NOW - age), new Date(NOW - age));
    return path;
  };
  const recordings = () => (existsSync(audio) ? readdirSync(audio).sort() : []);
  const list = async () =>
    (await loaded.history.getPaginationHistories({ page: 1, pageSize: 20 })).data.map(
      ({ audio_id }) => audio_id,
    );
  return { phone, ...loaded, events, record, recordings, list };
}

const startAudio = (audio_id: string) =>
  ({
    audio_id,
    device_id: "",
    device_name: "Headset",
    audio_metadata: { audio_codec: "opus" },
    audio_context: {
      device_environment: { locale: "de-DE" },
      active_application: { app_name: "", app_identifier: "com.example.notes", window_title: "" },
    },
  }) as StartAudioMessage;

it("keeps a recording for both apps, and tells only the one that made it", async () => {
  const { phone, history, events, record } = await start();
  const other = await start(phone, "keyboard");
  const added = await history.addHistoryWithStartAudioParams(
    startAudio("a1"),
    record("a1"),
    COMMAND,
    { selected_text: "this" },
  );
  expect(await other.list()).toEqual([]);
  await history.updateHistoryByAudioId("a1", { status: "transcript", refined_text: "That." });
  expect(await other.list()).toEqual(["a1"]);
  expect(events).toMatchObject([
    ["onCreateHistory", { id: added.id, status: null, refined_text: "" }],
    ["onUpdateHistory", { id: added.id, status: "transcript", refined_text: "That." }],
  ]);
  expect(other.events).toEqual([]);
  expect(await other.history.getHistoryByAudioId("a1")).toMatchObject({
    mode: "voice_command",
    mode_meta: { selected_text: "this" },
    mic_device: "DEFAULT_MICROPHONE_ID",
    mic_device_info: "Headset",
    languages: "de-DE",
    focused_app_bundle_id: "com.example.notes",
    created_at: new Date(NOW),
  });
});

it("adds a dictation and deletes it with its recording although the phone fails for a while", async () => {
  const phone = new FaultyPhone();
  const { history, record, recordings } = await start(phone);
  phone.failFor(200, "StorageModule");
  await history.addHistoryWithStartAudioParams(startAudio("a1"), record("a1"), TRANSCRIPT);
  expect(await history.getHistoryByAudioId("a1")).toMatchObject({ user_id: "u1" });
  phone.failFor(200, "FileSystemModule");
  await history.deleteHistoryByAudioId("a1");
  expect(recordings()).toEqual([]);
});

it("keeps a text that comes while the other app gives it up", async () => {
  const { phone, history, record } = await start();
  const { history: other } = await start(phone, "keyboard");
  const { id } = await history.addHistoryWithStartAudioParams(
    startAudio("a1"),
    record("a1"),
    TRANSCRIPT,
  );
  await Promise.all([
    history.updateHistoryById(id, { status: "transcript", refined_text: "Hello." }),
    other.updateHistoryByAudioId("a1", { status: "error" }),
  ]);
  expect(await other.getHistoryById(id)).toMatchObject({ status: "transcript" });
});

it("gives a dictation its end that was cancelled while its row was being added", async () => {
  const { history, record, list } = await start();
  const adding = history.addHistoryWithStartAudioParams(startAudio("a1"), record("a1"), TRANSCRIPT);
  await history.updateHistoryByAudioId("a1", { status: "dismissed" });
  expect((await adding).audio_id).toBe("a1");
  expect(await list()).toEqual(["a1"]);
  const again = history.addHistoryWithStartAudioParams(startAudio("a2"), record("a2"), TRANSCRIPT);
  expect(await history.deleteHistoryByAudioId("a2")).toMatchObject({ audio_id: "a2" });
  await again;
  expect(await history.getHistoryById((await again).id)).toMatchObject({ audio_id: "a2" });
  expect(await list()).toEqual(["a1"]);
});

it.each(["no history is kept", "a newer app has written the file"])(
  "goes on with the row in memory while %s",
  async (reason) => {
    const phone = new TestPhone();
    const complaint = vi.spyOn(console, "error").mockImplementation(() => {});
    if (reason !== "no history is kept") {
      const file = new Sqlite(join(phone.folder, "documents/talvoranDB.db"));
      file.pragma("user_version = 5");
      file.close();
    }
    const { history, settings, record, events } = await start(phone);
    if (reason === "no history is kept") {
      await settings.updateAppSettings({ historyDurationSeconds: 0 });
    }
    await history.addHistoryWithStartAudioParams(startAudio("a1"), record("a1"), TRANSCRIPT);
    await history.updateHistoryByAudioId("a1", { debug_info: { action: "dictated" } });
    await history.updateHistoryById("a1", { status: "transcript" });
    expect(await history.getHistoryByAudioId("a1")).toMatchObject({
      id: "a1",
      status: "transcript",
      audio_local_path: record("a1"),
      debug_info: { action: "dictated" },
    });
    expect(await history.getPaginationHistories({ page: 3, pageSize: 20 })).toEqual({
      data: [],
      page: 1,
      pageSize: 20,
      totalPage: 0,
      totalCount: 0,
    });
    expect(events).toEqual([]);
    complaint.mockRestore();
  },
);

it("lists what has an end, is the user's and is not too old, and removes the rest", async () => {
  const { history, settings, record, recordings, list } = await start();
  const add = (audio_id: string, age: number, values = {}) =>
    history.addHistory({
      audio_id,
      status: "transcript",
      user_id: "u1",
      created_at: NOW - age,
      audio_local_path: record(audio_id),
      ...values,
    });
  await add("running", 0, { status: null });
  await add("someone else's", 0, { user_id: "u2" });
  await add("nobody's", 0, { user_id: "" });
  await add("at the limit", DAY);
  await add("just young enough", DAY - 1);
  expect(await list()).toEqual(["at the limit", "just young enough"]);

  await settings.updateAppSettings({ historyDurationSeconds: DAY });
  expect(await list()).toEqual(["just young enough"]);
  expect(await history.deleteHistoryByDurationSeconds()).toMatchObject([
    { audio_id: "at the limit" },
  ]);
  expect(recordings()).toEqual(["just young enough", "nobody's", "running", "someone else's"]);
});

it("removes years of dictations in portions", async () => {
  const { phone, history, settings, list } = await start();
  await settings.updateAppSettings({ historyDurationSeconds: DAY });
  await history.addHistory({ audio_id: "new", status: "transcript", user_id: "u1" });
  const file = new Sqlite(join(phone.folder, "documents/talvoranDB.db"));
  file.exec(`INSERT INTO VoiceHistoryTable (id, created_at) WITH RECURSIVE old(n) AS
    (SELECT 1 UNION ALL SELECT n + 1 FROM old WHERE n < 2500) SELECT n, n FROM old`);
  file.close();
  const before = phone.log().length;
  expect(await history.deleteHistoryByDurationSeconds()).toHaveLength(2500);
  const writes = phone.log().slice(before);
  expect(writes.filter(({ name }) => name === "DatabaseModule.write")).toHaveLength(3);
  expect(await list()).toEqual(["new"]);
});

it.each([
  ["in another year", 400 * DAY],
  ["before it has heard from the server", 0],
])("deletes nothing for its age on a phone that woke up %s", async (_, ahead) => {
  const { history, security, settings, record, recordings } = await start();
  await settings.updateAppSettings({ historyDurationSeconds: DAY });
  await history.addHistory({ audio_local_path: record("a1"), created_at: NOW - 50 * DAY });
  if (ahead) vi.setSystemTime(NOW + ahead);
  else vi.spyOn(security, "isClockTrusted").mockReturnValue(false);
  expect(await history.deleteHistoryByDurationSeconds()).toEqual([]);
  expect(await history.deleteHistoryAudioFiles(DAY)).toBe(0);
  expect(recordings()).toEqual(["a1"]);
});

it.each([
  ["Delete all", "deleteAllHistory"],
  ["Never", "keepHistoryFor"],
] as const)(
  "%s takes one's own words and nobody's, and leaves those of others",
  async (_, remove) => {
    const { phone, history, actions, record, recordings } = await start();
    for (const [user_id, name] of [
      ["u1", "own"],
      ["u2", "others"],
      ["", "nobody"],
      [null, "old"],
    ]) {
      const audio_local_path = record(`${name}`);
      // Longer than a page of the file.
      const refined_text = `Said by ${name}. `.repeat(500);
      await history.addHistory({ user_id, audio_local_path, status: "transcript", refined_text });
    }
    record("without a row");
    const shared = join(phone.folder, "temporary/Talvoran-audio-2026-01-07-120000.ogg");
    writeFileSync(shared, "Said by own.");
    await actions[remove](0);
    expect(recordings()).toEqual(["others"]);
    const left = ["own", "others", "nobody", "old"].filter(
      (name) => filesWith(phone.folder, `Said by ${name}.`).length > 0,
    );
    expect(left).toEqual(["others"]);
  },
);

it("leaves a sound that never got its row to who has spoken it", async () => {
  const { history, actions, record, recordings } = await start();
  for (const user_id of ["u1", "u2"]) {
    await history.addHistory({ user_id, audio_local_path: record(user_id) });
  }
  await history.repository.deleteAll();
  await actions.deleteAllHistory();
  expect(recordings()).toEqual(["u2"]);
  await history.deleteHistoryOfUser("u2");
  expect(recordings()).toEqual([]);
});

it("keeps what each person wants to keep, whoever is signed in", async () => {
  const { history, settings, record, recordings, actions } = await start();
  await settings.updateAppSettings({
    historyDurationSeconds: 7 * DAY,
    historyDurationByUser: { u1: -1, u2: DAY, u3: 0 },
  });
  for (const user_id of ["u1", "u2", "u3", "u4", ""]) {
    for (const age of [0, 2, 8, 44, 46]) {
      const audio_local_path = record(`${user_id || "nobody"}, ${age} days`);
      await history.repository.create({ user_id, audio_local_path, created_at: NOW - age * DAY });
    }
  }
  // Sounds go after 45 days in any case.
  const left = [
    "nobody, 0 days",
    "nobody, 2 days",
    "u1, 0 days",
    "u1, 2 days",
    "u1, 44 days",
    "u1, 8 days",
    "u2, 0 days",
    "u4, 0 days",
    "u4, 2 days",
  ];
  await actions.deleteHistoryByDurationSeconds();
  await expect.poll(recordings).toEqual(left);
  await actions.keepHistoryFor(DAY);
  expect(recordings().filter((name) => name.startsWith("u1"))).toEqual(["u1, 0 days"]);
});

it.each([
  ["nothing runs", VoiceRecorderStatusEnum.SUCCESS, true, []],
  ["the other app records", VoiceRecorderStatusEnum.RECORDING, true, ["newest"]],
  ["the other app was killed", VoiceRecorderStatusEnum.RECORDING, false, []],
])("deletes everything but what may still be needed while %s", async (_, status, lives, left) => {
  const { phone, history, shared, record, recordings } = await start();
  const { bus } = await start(phone, "keyboard");
  if (lives) bus.addListener("onPingKeyboardApp", () => bus.emit("onKeyboardAppPong"));
  for (const [name, age] of [
    ["newest", 0],
    ["latest", 5000],
  ] as const) {
    await history.repository.create({ user_id: "u1", audio_local_path: record(name, age) });
  }
  await shared.setItem("voiceRecorderState", { timestamp: NOW, status });
  await history.deleteAllHistory();
  expect(recordings()).toEqual(left);
  expect(await history.repository.getAll()).toEqual([]);
});

it("writes down what a full disk did not take, once there is room", async () => {
  const { phone, history } = await start();
  await history.addHistory({ audio_id: "a1", user_id: "u1" });
  phone.settings.change({ diskSize: 0 });
  await history.updateHistoryByAudioId("a1", { status: "transcript", refined_text: "Hello." });
  await history.getHistoryByAudioId("a1");
  await history.settleLast();
  phone.settings.change({ diskSize: 2 ** 31 });
  await history.settleLast();
  const text = { status: "transcript", refined_text: "Hello." };
  expect(await history.repository.getAll()).toMatchObject([text]);
});

it("takes a deleted text out of what stood around other dictations", async () => {
  const { history } = await start();
  const deleted = 'She said "yes".\nThen we left, and nobody asked why it had taken so long.';
  const around = (text_before_cursor: string, selected_text = "") => {
    const full_field_content = text_before_cursor + selected_text;
    const cursor_state = { text_before_cursor, selected_text, full_field_content };
    return { text_insertion_point: { cursor_state } } as VoiceHistoryModel["audio_context"];
  };
  const rows: [string, string, string?][] = [
    ["u1", deleted, "Dear Ada"],
    ["u1", deleted.slice(20)],
    ["u1", "Something else."],
    ["u2", deleted],
  ];
  for (const [user_id, before, selected] of rows) {
    await history.addHistory({ user_id, audio_context: around(before, selected) });
  }
  const { id } = await history.addHistory({ user_id: "u1", refined_text: deleted });
  await history.deleteHistoryById(id);
  const left = await history.repository.getAll();
  expect(left.map(({ audio_context }) => audio_context)).toMatchObject([
    around("", "Dear Ada"),
    around(""),
    around("Something else."),
    around(deleted),
  ]);
});

it("deletes no recording for a path that names none", async () => {
  const { history, record, recordings, events } = await start();
  record("a1");
  for (const path of ["", "/sdcard/record_audio.ogg", "/data/audio/"]) {
    const { id } = await history.addHistory({ audio_local_path: path });
    await history.deleteHistoryById(id);
  }
  expect(events.filter(([name]) => name === "onDeleteHistory")).toHaveLength(3);
  expect(recordings()).toEqual(["a1"]);
});

it("clears old recordings in batches and keeps their rows", async () => {
  const { phone, history, record, recordings } = await start();
  const old = Array.from({ length: 45 }, (_, index) => `old-${index}`);
  for (const audio_id of old) {
    const audio_local_path = record(audio_id);
    await history.addHistory({ audio_id, audio_local_path, created_at: NOW - 46 * DAY });
  }
  await history.addHistory({ audio_id: "new", audio_local_path: record("new") });
  const before = phone.log().length;
  expect(await history.deleteHistoryAudioFiles(45 * DAY, 20)).toBe(45);
  const reads = phone.log().slice(before);
  expect(reads.filter(({ detail }) => JSON.stringify(detail).includes("ORDER BY"))).toHaveLength(3);
  expect(recordings()).toEqual(["new"]);
  expect(await history.repository.getAll()).toHaveLength(46);
});

it("puts rows under the day on which they were spoken", async () => {
  const { history } = await start();
  const rows = [];
  for (const time of ["2025-12-17T10:00", "2025-12-17T08:00", "2025-12-16T23:59", null]) {
    const created_at = time ? new Date(time) : null;
    rows.push(await history.addHistory({ created_at }));
  }
  expect(history.groupHistorySections(rows)).toEqual([
    {
      dateString: "Wed Dec 17 2025",
      timestamp: new Date("2025-12-17T10:00").getTime(),
      data: rows.slice(0, 2),
    },
    {
      dateString: "Tue Dec 16 2025",
      timestamp: new Date("2025-12-16T23:59").getTime(),
      data: rows.slice(2, 3),
    },
    { dateString: "Wed Jan 07 2026", timestamp: NOW, data: rows.slice(3) },
  ]);
});
