import { type ChildProcess, fork } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, readdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { expect, it, vi } from "vitest";
import { filesWith } from "../../../phone/testing/filesWith";
import { TestPhone } from "../../../phone/testing/phone";
import type { RowsToWrite } from "../../../phone/testing/writeRows";
import { Sqlite } from "../../../server/Sqlite";
import { fileOf, oldHistory } from "./testing/oldHistory";

const load = () => import("./database");
const INSERT = "INSERT INTO VoiceHistoryTable (id) VALUES (?)";

/** A phone whose history an older app has written, with one row in it. */
async function phoneWithVersion(version: number, extra = "") {
  const phone = new TestPhone();
  const { file, options } = await oldHistory(phone, version, extra);
  file.exec(`INSERT INTO VoiceHistoryTable (id, refined_text) VALUES ('old', 'kept')`);
  file.close();
  return { phone, options };
}

/** A process of its own that can write; `onRow` hears of each row that was acknowledged. */
async function startWriter(onRow: (row: number, child: ChildProcess) => void) {
  const child = fork(join(import.meta.dirname, "../../../phone/testing/writeRows.ts"), {
    execArgv: ["--import", "tsx"],
  });
  await once(child, "message");
  child.on("message", (row: number) => onRow(row, child));
  return async (rows: RowsToWrite) => {
    child.send(rows);
    await once(child, "exit");
  };
}

function read(phone: TestPhone) {
  const file = new Sqlite(fileOf(phone));
  const ids = file.prepare("SELECT id FROM VoiceHistoryTable").pluck().all();
  const old = file.prepare("SELECT * FROM VoiceHistoryTable WHERE id = 'old'").get();
  const indexes = file.prepare("SELECT name FROM sqlite_master WHERE sql LIKE '%INDEX%'").all();
  const version = file.pragma("user_version", { simple: true });
  const health = file.pragma("integrity_check", { simple: true });
  file.close();
  return { ids, old, indexes, version, health };
}

it.each([1, 2, 3])("two apps renew a file of version %i and write at once", async (version) => {
  const { phone, options } = await phoneWithVersion(version);
  const acknowledged: string[] = ["old"];
  const [main, keyboard] = await Promise.all([
    startWriter((row) => acknowledged.push(`main-${row}`)),
    startWriter((row) => acknowledged.push(`keyboard-${row}`)),
  ]);
  const rows = { folder: phone.folder, options, insert: INSERT, count: 100 };
  // Both find the old version before either can change it.
  const file = new Sqlite(fileOf(phone));
  file.exec("BEGIN IMMEDIATE");
  setTimeout(() => file.close(), 200);
  await Promise.all([main({ ...rows, name: "main" }), keyboard({ ...rows, name: "keyboard" })]);
  const { ids, old, indexes, version: renewed, health } = read(phone);
  expect(acknowledged).toHaveLength(201);
  expect(ids.sort()).toEqual(acknowledged.sort());
  expect(old).toMatchObject({ refined_text: "kept", mode: "voice_transcript", mode_meta: null });
  expect(indexes).toHaveLength(7);
  expect([renewed, health]).toEqual([4, "ok"]);
});

const DAY = 24 * 60 * 60 * 1000;

it.each(
  [1, 2, 3, 4].flatMap((version) => [-1, 30 * DAY, 0].map((kept) => [version, kept] as const)),
)(
  "after an update the history of version %i shows what it did, kept for %i",
  async (version, historyDurationSeconds) => {
    const { phone } = await phoneWithVersion(version);
    const file = new Sqlite(fileOf(phone));
    const add = file.prepare(`INSERT INTO VoiceHistoryTable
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
      add.run({ id, status, path, created_at: Date.now() - age * DAY });
    }
    file.exec(`INSERT INTO VoiceHistoryTable (id, refined_text) VALUES ('gone', 'long forgotten');
      DELETE FROM VoiceHistoryTable WHERE id = 'gone'`);
    expect(filesWith(phone.folder, "long forgotten")).toHaveLength(1);
    file.close();
    const stored = { settingsVersion: version - 1, historyDurationSeconds };
    await phone.own.call("StorageModule", "set", ["local", { "app-settings": stored }]);
    await phone.own.call("StorageModule", "set", [
      "shared",
      { userInfo: { auth: { user_id: "u1" } } },
    ]);
    const app = await phone.run("main", async () => ({
      ...(await import("./recoverRecordings")),
      ...(await import("./voiceHistoryService")),
      ...(await import("../api/securityService")),
    }));
    app.securityService.updateServerTime(Date.now());
    await app.recoverRecordings();
    await app.voiceHistoryService.deleteHistoryByDurationSeconds();
    const list = { page: 1, pageSize: 20, sortKey: "created_at", sortOrder: "desc" } as const;
    const { data } = await app.voiceHistoryService.getPaginationHistories(list);
    const isKept = historyDurationSeconds !== 0;
    expect(data.map(({ refined_text }) => refined_text)).toEqual([
      ...(isKept ? ["said", "failed", "cancelled"] : []),
      ...(historyDurationSeconds === -1 ? ["long ago"] : []),
    ]);
    expect(filesWith(phone.folder, "long forgotten")).toEqual([]);
    const sounds = readdirSync(join(phone.folder, "documents/audio")).length;
    expect(sounds).toBe(isKept ? data.length + 1 : 0);
  },
);

it("keeps every acknowledged row when the process is killed", async () => {
  const { phone, options } = await phoneWithVersion(1);
  const acknowledged: string[] = [];
  const write = await startWriter((row, child) => {
    acknowledged.push(`row-${row}`);
    if (row === 200) child.kill("SIGKILL");
  });
  await write({ folder: phone.folder, options, insert: INSERT, name: "row", count: 1e6 });
  const { ids, health } = read(phone);
  expect(acknowledged.length).toBeGreaterThanOrEqual(200);
  expect(ids).toEqual(expect.arrayContaining(acknowledged));
  expect(health).toBe("ok");
});

it.each([
  ["is newer than the app", 5, ""],
  // The step to version 3 works, the one after it finds its column there.
  ["cannot be renewed", 2, "ALTER TABLE VoiceHistoryTable ADD COLUMN mode_meta;"],
])("leaves a file alone that %s", async (_, version, extra) => {
  const { phone } = await phoneWithVersion(Math.min(version, 4), extra);
  const file = new Sqlite(fileOf(phone));
  file.pragma(`user_version = ${version}`);
  file.close();
  const before = read(phone);
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});
  const { database } = await phone.run("main", load);
  expect(await database.isUsable()).toBe(false);
  await expect(database.write([INSERT, ["new"]])).rejects.toThrow();
  expect(read(phone)).toEqual(before);
  expect(complaint).toHaveBeenCalledOnce();
  complaint.mockRestore();
});
