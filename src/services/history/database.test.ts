import { type ChildProcess, fork } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, readdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { expect, it, vi } from "vitest";
import { findFilesContaining } from "../../../phone/testing/findFilesContaining";
import { TestPhone } from "../../../phone/testing/TestPhone";
import type { WriteRowsMessage } from "../../../phone/testing/writeRows";
import { Sqlite } from "../../../server/Sqlite";
import { createOldDatabase, getDatabasePath } from "./testing/createOldDatabase";

const loadDatabase = () => import("./database");
const INSERT_SQL = "INSERT INTO VoiceHistoryTable (id) VALUES (?)";

/**
 * Creates a simulated phone with the history database of an older app version. The database
 * contains one row.
 */
async function openPhoneWithOldHistory(version: number, extraSql = "") {
  const phone = new TestPhone();
  const { database, options } = await createOldDatabase(phone, version, extraSql);
  database.exec(`INSERT INTO VoiceHistoryTable (id, refined_text) VALUES ('old', 'kept')`);
  database.close();
  return { phone, options };
}

/** Starts a separate process that writes rows, and calls `onRow` after each saved row. */
async function startWriterProcess(onRow: (row: number, child: ChildProcess) => void) {
  const child = fork(join(import.meta.dirname, "../../../phone/testing/writeRows.ts"), {
    execArgv: ["--import", "tsx"],
  });
  await once(child, "message");
  child.on("message", (row: number) => onRow(row, child));
  return async (rows: WriteRowsMessage) => {
    child.send(rows);
    await once(child, "exit");
  };
}

function readDatabase(phone: TestPhone) {
  const database = new Sqlite(getDatabasePath(phone));
  const ids = database.prepare("SELECT id FROM VoiceHistoryTable").pluck().all();
  const oldRow = database.prepare("SELECT * FROM VoiceHistoryTable WHERE id = 'old'").get();
  const indexes = database.prepare("SELECT name FROM sqlite_master WHERE sql LIKE '%INDEX%'").all();
  const version = database.pragma("user_version", { simple: true });
  const integrity = database.pragma("integrity_check", { simple: true });
  database.close();
  return { ids, oldRow, indexes, version, integrity };
}

it.each([1, 2, 3])(
  "no history rows are lost if the main app and the keyboard migrate a version %i database concurrently",
  async (version) => {
    const { phone, options } = await openPhoneWithOldHistory(version);
    const acknowledgedIds: string[] = ["old"];
    const [writeInMainApp, writeInKeyboard] = await Promise.all([
      startWriterProcess((row) => acknowledgedIds.push(`main-${row}`)),
      startWriterProcess((row) => acknowledgedIds.push(`keyboard-${row}`)),
    ]);
    const rows = { folder: phone.folder, options, insert: INSERT_SQL, count: 100 };
    // Lock the database for 200 ms, so that both processes start the migration at the same time.
    // Otherwise, one of them might finish before the other one starts.
    const database = new Sqlite(getDatabasePath(phone));
    database.exec("BEGIN IMMEDIATE");
    setTimeout(() => database.close(), 200);
    await Promise.all([
      writeInMainApp({ ...rows, name: "main" }),
      writeInKeyboard({ ...rows, name: "keyboard" }),
    ]);
    const { ids, oldRow, indexes, version: migratedVersion, integrity } = readDatabase(phone);
    expect(acknowledgedIds).toHaveLength(201);
    expect(ids.sort()).toEqual(acknowledgedIds.sort());
    expect(oldRow).toMatchObject({
      refined_text: "kept",
      mode: "voice_transcript",
      mode_meta: null,
    });
    expect(indexes).toHaveLength(7);
    expect([migratedVersion, integrity]).toEqual([4, "ok"]);
  },
);

const DAY_MS = 24 * 60 * 60 * 1000;

it.each(
  [1, 2, 3, 4].flatMap((version) =>
    [-1, 30 * DAY_MS, 0].map((duration) => [version, duration] as const),
  ),
)(
  "migrating a version %i database keeps all unexpired history rows (retention: %i ms, -1 = forever)",
  async (version, historyDurationSeconds) => {
    const { phone } = await openPhoneWithOldHistory(version);
    const database = new Sqlite(getDatabasePath(phone));
    const insert = database.prepare(`INSERT INTO VoiceHistoryTable
      (id, user_id, status, refined_text, created_at, audio_local_path, app_version)
      VALUES (@id, 'u1', @status, @id, @created_at, @path, '1.0.0')`);
    for (const [id, status, age] of [
      ["said", "transcript", 1],
      ["failed", "error", 2],
      ["cancelled", "dismissed", 3],
      ["silent", null, 4],
      ["long ago", "transcript", 40],
    ] as const) {
      const path = join(phone.folder, "documents/audio", id, "record_audio.wav");
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, Buffer.alloc(100_000));
      insert.run({ id, status, path, created_at: Date.now() - age * DAY_MS });
    }
    database.exec(`INSERT INTO VoiceHistoryTable (id, refined_text) VALUES ('gone', 'long forgotten');
      DELETE FROM VoiceHistoryTable WHERE id = 'gone'`);
    expect(findFilesContaining(phone.folder, "long forgotten")).toHaveLength(1);
    database.close();
    const storedSettings = { settingsVersion: version - 1, historyDurationSeconds };
    await phone.backendModules.call("StorageModule", "set", [
      "local",
      { "app-settings": storedSettings },
    ]);
    await phone.backendModules.call("StorageModule", "set", [
      "shared",
      { userInfo: { auth: { user_id: "u1" } } },
    ]);
    const app = await phone.loadInApp("main", async () => ({
      ...(await import("./recoverRecordings")),
      ...(await import("./voiceHistoryService")),
      ...(await import("../api/securityService")),
    }));
    app.securityService.updateServerTime(Date.now());
    await app.recoverRecordings();
    await app.voiceHistoryService.deleteHistoryByDurationSeconds();
    const listOptions = {
      page: 1,
      pageSize: 20,
      sortKey: "created_at",
      sortOrder: "desc",
    } as const;
    const { data } = await app.voiceHistoryService.getPaginationHistories(listOptions);
    const isHistoryKept = historyDurationSeconds !== 0;
    expect(data.map(({ refined_text }) => refined_text)).toEqual([
      ...(isHistoryKept ? ["said", "failed", "cancelled"] : []),
      ...(historyDurationSeconds === -1 ? ["long ago"] : []),
    ]);
    expect(findFilesContaining(phone.folder, "long forgotten")).toEqual([]);
    const recordingCount = readdirSync(join(phone.folder, "documents/audio")).length;
    expect(recordingCount).toBe(isHistoryKept ? data.length + 1 : 0);
  },
);

it("saved history rows aren't lost when the app's process is killed", async () => {
  const { phone, options } = await openPhoneWithOldHistory(1);
  const acknowledgedIds: string[] = [];
  const writeRows = await startWriterProcess((row, child) => {
    acknowledgedIds.push(`row-${row}`);
    if (row === 200) child.kill("SIGKILL");
  });
  await writeRows({ folder: phone.folder, options, insert: INSERT_SQL, name: "row", count: 1e6 });
  const { ids, integrity } = readDatabase(phone);
  expect(acknowledgedIds.length).toBeGreaterThanOrEqual(200);
  expect(ids).toEqual(expect.arrayContaining(acknowledgedIds));
  expect(integrity).toBe("ok");
});

it.each([
  ["was written by a newer app version", 5, ""],
  // The migration to version 4 fails, because its column already exists. The preceding migration to
  // version 3 must then be rolled back.
  ["can't be migrated", 2, "ALTER TABLE VoiceHistoryTable ADD COLUMN mode_meta;"],
])("doesn't change a database file that %s", async (_, version, extraSql) => {
  const { phone } = await openPhoneWithOldHistory(Math.min(version, 4), extraSql);
  const oldDatabase = new Sqlite(getDatabasePath(phone));
  oldDatabase.pragma(`user_version = ${version}`);
  oldDatabase.close();
  const previousContent = readDatabase(phone);
  const consoleError = vi.spyOn(console, "error").mockImplementation(() => {});
  const { database } = await phone.loadInApp("main", loadDatabase);
  expect(await database.isUsable()).toBe(false);
  await expect(database.write([INSERT_SQL, ["new"]])).rejects.toThrow();
  expect(readDatabase(phone)).toEqual(previousContent);
  expect(consoleError).toHaveBeenCalledOnce();
  consoleError.mockRestore();
});

it("replaces a corrupt database file with a new one", async () => {
  const phone = new TestPhone();
  writeFileSync(getDatabasePath(phone), Buffer.alloc(8192, 7));
  const { database } = await phone.loadInApp("main", loadDatabase);
  await database.write([INSERT_SQL, ["new"]]);
  expect(readDatabase(phone)).toMatchObject({ ids: ["new"], integrity: "ok" });
});
