import { existsSync, mkdirSync, readdirSync, utimesSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { AppName } from "../../../phone/contract";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { findFilesContaining } from "../../../phone/testing/findFilesContaining";
import { TestPhone } from "../../../phone/testing/TestPhone";
import { Sqlite } from "../../../server/Sqlite";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import type { StartAudioMessage } from "../voice/startAudioMessage";
import type { VoiceHistoryModel } from "./VoiceHistoryModel";

const NOW = new Date("2026-01-07T12:00:00").getTime();
const DAY_MS = 24 * 60 * 60 * 1000;
const { TRANSCRIPT, COMMAND } = VoiceSessionModeEnum;

beforeEach(() => void vi.useFakeTimers({ now: NOW, toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

async function openApp(phone = new TestPhone(), app: AppName = "main") {
  const services = await phone.loadInApp(app, async () => ({
    history: (await import("./voiceHistoryService")).voiceHistoryService,
    actions: (await import("./voiceHistoryState")).voiceHistoryActions,
    settings: (await import("../../foundation/settings/appSettingService")).appSettingService,
    sharedStorage: (await import("../../foundation/storage/sharedStorageService"))
      .sharedStorageService,
    eventBus: (await import("../../foundation/darwinEventBusService")).darwinEventBusService,
    security: (await import("../api/securityService")).securityService,
  }));
  services.security.updateServerTime(NOW);
  await services.sharedStorage.setItem("userInfo", { auth: { user_id: "u1" } });
  const events: [string, VoiceHistoryModel][] = [];
  for (const name of ["onCreateHistory", "onUpdateHistory", "onDeleteHistory"] as const) {
    services.history.addListener(name, (row) => events.push([name, row]));
  }
  const audioFolder = join(phone.folder, "documents/audio");
  /** Creates an audio file in its own folder and returns its path. */
  const createRecording = (name: string, age = 0) => {
    const path = join(audioFolder, name, "record_audio.ogg");
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, "sound");
    utimesSync(dirname(path), new Date(NOW - age), new Date(NOW - age));
    return path;
  };
  const listRecordings = () => (existsSync(audioFolder) ? readdirSync(audioFolder).sort() : []);
  const getListedAudioIds = async () =>
    (await services.history.getPaginationHistories({ page: 1, pageSize: 20 })).data.map(
      ({ audio_id }) => audio_id,
    );
  return { phone, ...services, events, createRecording, listRecordings, getListedAudioIds };
}

const createStartMessage = (audio_id: string) =>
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

it("the keyboard can read dictations that the main app saved in the history", async () => {
  const { phone, history, events, createRecording } = await openApp();
  const keyboardApp = await openApp(phone, "keyboard");
  const addedRow = await history.addHistoryWithStartAudioParams(
    createStartMessage("a1"),
    createRecording("a1"),
    COMMAND,
    { selected_text: "this" },
  );
  expect(await keyboardApp.getListedAudioIds()).toEqual([]);
  await history.updateHistoryByAudioId("a1", { status: "transcript", refined_text: "That." });
  expect(await keyboardApp.getListedAudioIds()).toEqual(["a1"]);
  expect(events).toMatchObject([
    ["onCreateHistory", { id: addedRow.id, status: null, refined_text: "" }],
    ["onUpdateHistory", { id: addedRow.id, status: "transcript", refined_text: "That." }],
  ]);
  expect(keyboardApp.events).toEqual([]);
  expect(await keyboardApp.history.getHistoryByAudioId("a1")).toMatchObject({
    mode: "voice_command",
    mode_meta: { selected_text: "this" },
    mic_device: "DEFAULT_MICROPHONE_ID",
    mic_device_info: "Headset",
    languages: "de-DE",
    focused_app_bundle_id: "com.example.notes",
    created_at: new Date(NOW),
  });
});

it("retries saving or deleting a dictation if storage is briefly unavailable", async () => {
  const phone = new FaultyPhone();
  const { history, createRecording, listRecordings } = await openApp(phone);
  phone.failCallsFor(200, "StorageModule");
  await history.addHistoryWithStartAudioParams(
    createStartMessage("a1"),
    createRecording("a1"),
    TRANSCRIPT,
  );
  expect(await history.getHistoryByAudioId("a1")).toMatchObject({ user_id: "u1" });
  phone.failCallsFor(200, "FileSystemModule");
  await history.deleteHistoryByAudioId("a1");
  expect(listRecordings()).toEqual([]);
});

it("keeps the transcript in the history if the keyboard marks the dictation as failed at the same time", async () => {
  const { phone, history, createRecording } = await openApp();
  const { history: keyboardHistory } = await openApp(phone, "keyboard");
  const { id } = await history.addHistoryWithStartAudioParams(
    createStartMessage("a1"),
    createRecording("a1"),
    TRANSCRIPT,
  );
  await Promise.all([
    history.updateHistoryById(id, { status: "transcript", refined_text: "Hello." }),
    keyboardHistory.updateHistoryByAudioId("a1", { status: "error" }),
  ]);
  expect(await keyboardHistory.getHistoryById(id)).toMatchObject({ status: "transcript" });
});

it("a dictation can be cancelled or deleted while its history row is still being created", async () => {
  const { history, createRecording, getListedAudioIds } = await openApp();
  const addition = history.addHistoryWithStartAudioParams(
    createStartMessage("a1"),
    createRecording("a1"),
    TRANSCRIPT,
  );
  await history.updateHistoryByAudioId("a1", { status: "dismissed" });
  expect((await addition).audio_id).toBe("a1");
  expect(await getListedAudioIds()).toEqual(["a1"]);
  const nextAddition = history.addHistoryWithStartAudioParams(
    createStartMessage("a2"),
    createRecording("a2"),
    TRANSCRIPT,
  );
  expect(await history.deleteHistoryByAudioId("a2")).toMatchObject({ audio_id: "a2" });
  await nextAddition;
  expect(await history.getHistoryById((await nextAddition).id)).toMatchObject({ audio_id: "a2" });
  expect(await getListedAudioIds()).toEqual(["a1"]);
});

it.each(["the history is turned off", "a newer app version has written the database"])(
  "keeps the latest dictation in memory if %s",
  async (reason) => {
    const phone = new TestPhone();
    const consoleError = vi.spyOn(console, "error").mockImplementation(() => {});
    if (reason !== "the history is turned off") {
      const database = new Sqlite(join(phone.folder, "documents/talvoranDB.db"));
      database.pragma("user_version = 5");
      database.close();
    }
    const { history, settings, createRecording, events } = await openApp(phone);
    if (reason === "the history is turned off") {
      await settings.updateAppSettings({ historyDurationSeconds: 0 });
    }
    await history.addHistoryWithStartAudioParams(
      createStartMessage("a1"),
      createRecording("a1"),
      TRANSCRIPT,
    );
    await history.updateHistoryByAudioId("a1", { debug_info: { action: "dictated" } });
    await history.updateHistoryById("a1", { status: "transcript" });
    expect(await history.getHistoryByAudioId("a1")).toMatchObject({
      id: "a1",
      status: "transcript",
      audio_local_path: createRecording("a1"),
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
    consoleError.mockRestore();
  },
);

it("lists only the signed-in user's finished and unexpired dictations", async () => {
  const { history, settings, createRecording, listRecordings, getListedAudioIds } = await openApp();
  const addRow = (audio_id: string, age: number, values = {}) =>
    history.addHistory({
      audio_id,
      status: "transcript",
      user_id: "u1",
      created_at: NOW - age,
      audio_local_path: createRecording(audio_id),
      ...values,
    });
  await addRow("running", 0, { status: null });
  await addRow("someone else's", 0, { user_id: "u2" });
  await addRow("nobody's", 0, { user_id: "" });
  await addRow("at the limit", DAY_MS);
  await addRow("just young enough", DAY_MS - 1);
  expect(await getListedAudioIds()).toEqual(["at the limit", "just young enough"]);

  await settings.updateAppSettings({ historyDurationSeconds: DAY_MS });
  expect(await getListedAudioIds()).toEqual(["just young enough"]);
  expect(await history.deleteHistoryByDurationSeconds()).toMatchObject([
    { audio_id: "at the limit" },
  ]);
  expect(listRecordings()).toEqual(["just young enough", "nobody's", "running", "someone else's"]);
});

it("deletes thousands of expired dictations in batches", async () => {
  const { phone, history, settings, getListedAudioIds } = await openApp();
  await settings.updateAppSettings({ historyDurationSeconds: DAY_MS });
  await history.addHistory({ audio_id: "new", status: "transcript", user_id: "u1" });
  const database = new Sqlite(join(phone.folder, "documents/talvoranDB.db"));
  database.exec(`INSERT INTO VoiceHistoryTable (id, created_at) WITH RECURSIVE old(n) AS
    (SELECT 1 UNION ALL SELECT n + 1 FROM old WHERE n < 2500) SELECT n, n FROM old`);
  database.close();
  const previousLogLength = phone.getLogEntries().length;
  expect(await history.deleteHistoryByDurationSeconds()).toHaveLength(2500);
  const newCalls = phone.getLogEntries().slice(previousLogLength);
  expect(newCalls.filter(({ name }) => name === "DatabaseModule.write")).toHaveLength(3);
  expect(await getListedAudioIds()).toEqual(["new"]);
});

it.each([
  ["the device's clock is a year ahead", 400 * DAY_MS],
  ["the server's time is unknown", 0],
])("doesn't delete expired dictations while %s", async (_, clockErrorMs) => {
  const { history, security, settings, createRecording, listRecordings } = await openApp();
  await settings.updateAppSettings({ historyDurationSeconds: DAY_MS });
  await history.addHistory({
    audio_local_path: createRecording("a1"),
    created_at: NOW - 50 * DAY_MS,
  });
  if (clockErrorMs) vi.setSystemTime(NOW + clockErrorMs);
  else vi.spyOn(security, "isClockTrusted").mockReturnValue(false);
  expect(await history.deleteHistoryByDurationSeconds()).toEqual([]);
  expect(await history.deleteHistoryAudioFiles(DAY_MS)).toBe(0);
  expect(listRecordings()).toEqual(["a1"]);
});

it.each([
  ["Delete all", "deleteAllHistory"],
  ["Never", "keepHistoryFor"],
] as const)(
  "the history option '%s' deletes all dictations except those of other users",
  async (_, deleteMethod) => {
    const { phone, history, actions, createRecording, listRecordings } = await openApp();
    for (const [user_id, name] of [
      ["u1", "own"],
      ["u2", "others"],
      ["", "nobody"],
      [null, "old"],
    ]) {
      const audio_local_path = createRecording(`${name}`);
      // Use a transcript that is longer than a database page, to check that all its pages are
      // cleared.
      const refined_text = `Said by ${name}. `.repeat(500);
      await history.addHistory({ user_id, audio_local_path, status: "transcript", refined_text });
    }
    createRecording("without a row");
    const sharedFile = join(phone.folder, "temporary/Talvoran-audio-2026-01-07-120000.ogg");
    writeFileSync(sharedFile, "Said by own.");
    await actions[deleteMethod](0);
    expect(listRecordings()).toEqual(["others"]);
    const remainingNames = ["own", "others", "nobody", "old"].filter(
      (name) => findFilesContaining(phone.folder, `Said by ${name}.`).length > 0,
    );
    expect(remainingNames).toEqual(["others"]);
  },
);

it("deleting the history keeps other users' recordings, even those without a history row", async () => {
  const { history, actions, createRecording, listRecordings } = await openApp();
  for (const user_id of ["u1", "u2"]) {
    await history.addHistory({ user_id, audio_local_path: createRecording(user_id) });
  }
  await history.repository.deleteAll();
  await actions.deleteAllHistory();
  expect(listRecordings()).toEqual(["u2"]);
  await history.deleteHistoryOfUser("u2");
  expect(listRecordings()).toEqual([]);
});

it("applies each user's history retention setting, regardless of which user is signed in", async () => {
  const { history, settings, createRecording, listRecordings, actions } = await openApp();
  await settings.updateAppSettings({
    historyDurationSeconds: 7 * DAY_MS,
    historyDurationByUser: { u1: -1, u2: DAY_MS, u3: 0 },
  });
  for (const user_id of ["u1", "u2", "u3", "u4", ""]) {
    for (const age of [0, 2, 8, 44, 46]) {
      const audio_local_path = createRecording(`${user_id || "nobody"}, ${age} days`);
      await history.repository.create({
        user_id,
        audio_local_path,
        created_at: NOW - age * DAY_MS,
      });
    }
  }
  // Recordings are always deleted after 45 days, regardless of the user's setting.
  const expectedRecordings = [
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
  await expect.poll(listRecordings).toEqual(expectedRecordings);
  await actions.keepHistoryFor(DAY_MS);
  expect(listRecordings().filter((name) => name.startsWith("u1"))).toEqual(["u1, 0 days"]);
});

it.each([
  ["all recordings if no dictation is active", VoiceRecorderStatusEnum.SUCCESS, true, []],
  [
    "all recordings except the one in progress",
    VoiceRecorderStatusEnum.RECORDING,
    true,
    ["newest"],
  ],
  [
    "all recordings if the keyboard was killed while recording",
    VoiceRecorderStatusEnum.RECORDING,
    false,
    [],
  ],
])("deleteAllHistory() deletes %s", async (_, status, isKeyboardAlive, expectedRecordings) => {
  const { phone, history, sharedStorage, createRecording, listRecordings } = await openApp();
  const { eventBus } = await openApp(phone, "keyboard");
  if (isKeyboardAlive)
    eventBus.addListener("onPingKeyboardApp", () => eventBus.emit("onKeyboardAppPong"));
  for (const [name, age] of [
    ["newest", 0],
    ["latest", 5000],
  ] as const) {
    await history.repository.create({
      user_id: "u1",
      audio_local_path: createRecording(name, age),
    });
  }
  await sharedStorage.setItem("voiceRecorderState", { timestamp: NOW, status });
  await history.deleteAllHistory();
  expect(listRecordings()).toEqual(expectedRecordings);
  expect(await history.repository.getAll()).toEqual([]);
});

it("a transcript that can't be saved because the disk is full is saved when there is space again", async () => {
  const { phone, history } = await openApp();
  await history.addHistory({ audio_id: "a1", user_id: "u1" });
  phone.settings.update({ diskSize: 0 });
  await history.updateHistoryByAudioId("a1", { status: "transcript", refined_text: "Hello." });
  await history.getHistoryByAudioId("a1");
  await history.flushLastHistory();
  phone.settings.update({ diskSize: 2 ** 31 });
  await history.flushLastHistory();
  const text = { status: "transcript", refined_text: "Hello." };
  expect(await history.repository.getAll()).toMatchObject([text]);
});

it("deleting a transcript also removes its text from the context stored with other dictations", async () => {
  const { history } = await openApp();
  // The emoji has two UTF-16 code units. They are the 41st and 40th from the end, so an excerpt of
  // 40 code units would start in the middle of the emoji.
  const deletedText = 'She said "yes".\nThen we left 😀 and nobody asked us where we had gone.';
  const createContext = (text_before_cursor: string, selected_text = "") => {
    const full_field_content = text_before_cursor + selected_text;
    const cursor_state = { text_before_cursor, selected_text, full_field_content };
    return { text_insertion_point: { cursor_state } } as VoiceHistoryModel["audio_context"];
  };
  const rows: [string, string, string?][] = [
    ["u1", deletedText, "Dear Ada"],
    ["u1", deletedText.slice(20)],
    ["u1", "Something else."],
    ["u2", deletedText],
  ];
  for (const [user_id, textBefore, selectedText] of rows) {
    await history.addHistory({ user_id, audio_context: createContext(textBefore, selectedText) });
  }
  const { id } = await history.addHistory({ user_id: "u1", refined_text: deletedText });
  await history.deleteHistoryById(id);
  const remainingRows = await history.repository.getAll();
  expect(remainingRows.map(({ audio_context }) => audio_context)).toMatchObject([
    createContext("", "Dear Ada"),
    createContext(""),
    createContext("Something else."),
    createContext(deletedText),
  ]);
});

it("deleting a history row with an invalid audio path deletes no files", async () => {
  const { history, createRecording, listRecordings, events } = await openApp();
  createRecording("a1");
  for (const path of ["", "/sdcard/record_audio.ogg", "/data/audio/"]) {
    const { id } = await history.addHistory({ audio_local_path: path });
    await history.deleteHistoryById(id);
  }
  expect(events.filter(([name]) => name === "onDeleteHistory")).toHaveLength(3);
  expect(listRecordings()).toEqual(["a1"]);
});

it("deletes old audio files in batches, but keeps their history rows", async () => {
  const { phone, history, createRecording, listRecordings } = await openApp();
  const oldIds = Array.from({ length: 45 }, (_, index) => `old-${index}`);
  for (const audio_id of oldIds) {
    const audio_local_path = createRecording(audio_id);
    await history.addHistory({ audio_id, audio_local_path, created_at: NOW - 46 * DAY_MS });
  }
  await history.addHistory({ audio_id: "new", audio_local_path: createRecording("new") });
  const previousLogLength = phone.getLogEntries().length;
  expect(await history.deleteHistoryAudioFiles(45 * DAY_MS, 20)).toBe(45);
  const newCalls = phone.getLogEntries().slice(previousLogLength);
  expect(newCalls.filter(({ detail }) => JSON.stringify(detail).includes("ORDER BY"))).toHaveLength(
    3,
  );
  expect(listRecordings()).toEqual(["new"]);
  expect(await history.repository.getAll()).toHaveLength(46);
});

it("groups history rows by day", async () => {
  const { history } = await openApp();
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
