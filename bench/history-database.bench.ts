import { randomUUID } from "node:crypto";
import { mkdirSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { runnerImport } from "vite";
import { Phone } from "../phone/core/Phone";
import { DataFolder } from "../phone/process/DataFolder";
import { LocalBackend } from "../phone/process/LocalBackend";
import readBuildValues from "../scripts/readBuildValues.cjs";
import { Sqlite } from "../server/Sqlite";
import type { SqlStatement } from "../src/foundation/native/DatabaseModule";
import { VoiceSessionModeEnum } from "../src/foundation/native/stored/voiceEnums";
import type { StartAudioMessage } from "../src/services/voice/startAudioMessage";
import { getRepetitionCount, printComparison } from "./report";

const ROW_COUNT = 50_000;
const ROUNDS = getRepetitionCount(200);

const SESSION_MODE = VoiceSessionModeEnum.TRANSCRIPT;
const ROW_TEXT = "I will be ten minutes late for the meeting. ".repeat(4);
const START_AUDIO_MESSAGE = {
  audio_id: "a1",
  audio_context: {
    device_environment: { locale: "en-US" },
    active_application: { app_identifier: "com.example.notes" },
    text_insertion_point: { cursor_state: { full_field_content: ROW_TEXT.repeat(10) } },
  },
} as StartAudioMessage;

/**
 * Measures how much time the history service adds to its SQL statements when it loads a page of the
 * history or adds a dictation.
 */
export default async function benchmarkHistoryDatabase(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), "phone-"));
  const phone = new Phone({ backend: new LocalBackend(new DataFolder(folder)) });
  globalThis.phoneBridge = phone.connect("main");
  phone.backendModules.call("StorageModule", "set", [
    "shared",
    { userInfo: { auth: { user_id: "u1" } } },
  ]);
  const { voiceHistoryService } = await loadHistoryService();
  const recordingFolder = join(folder, "documents/audio/a1");
  mkdirSync(recordingFolder, { recursive: true });
  const addRow = () =>
    voiceHistoryService.addHistoryWithStartAudioParams(
      START_AUDIO_MESSAGE,
      join(recordingFolder, "record_audio.ogg"),
      SESSION_MODE,
    );
  const { id } = await addRow();
  await voiceHistoryService.updateHistoryById(id, { status: "transcript", refined_text: ROW_TEXT });

  const database = new Sqlite(join(folder, "documents/talvoranDB.db"));
  database.pragma("journal_mode = TRUNCATE");
  database.pragma("synchronous = NORMAL");
  duplicateHistoryRow(database);

  const createPageQuery = (page: number) => () =>
    voiceHistoryService.getPaginationHistories({
      page,
      pageSize: 20,
      sortKey: "created_at",
      sortOrder: "desc",
    });
  for (const [name, callService] of [
    ["the first page", createPageQuery(1)],
    ["the next page", createPageQuery(2)],
    ["a new row", addRow],
  ] as const) {
    const logLength = phone.getLogEntries().length;
    await callService();
    const calls = phone
      .getLogEntries()
      .slice(logLength)
      .filter(({ name }) => name.startsWith("DatabaseModule."));
    const replaySqlStatements = () => {
      for (const call of calls) replayDatabaseCall(database, call.name, call.detail as unknown[]);
    };
    const times = { baseline: [] as number[], service: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.baseline.push(await measureTime(replaySqlStatements));
      times.service.push(await measureTime(callService));
    }
    printComparison(
      [`${name}: SQL statements only`, times.baseline],
      [`${name}: history service`, times.service],
    );
  }
  rmSync(folder, { recursive: true });
}

/** Imports the history service as it is in an app, but with the simulator's native modules. */
async function loadHistoryService() {
  const resolvePath = (path: string) => resolve(import.meta.dirname, "..", path);
  const { module } = await runnerImport<
    typeof import("../src/services/history/voiceHistoryService")
  >(resolvePath("src/services/history/voiceHistoryService.ts"), {
    configFile: false,
    logLevel: "error",
    define: { BUILD_VALUES: JSON.stringify(readBuildValues()), __DEV__: "false" },
    resolve: { alias: { "react-native": resolvePath("phone/react-native/system.ts") } },
  });
  return module;
}

/**
 * Fills the history with copies of its only row until there are `ROW_COUNT` rows. Each copy is one
 * minute older than the previous one.
 */
function duplicateHistoryRow(database: Sqlite): void {
  const [row] = database
    .prepare<[], Record<string, unknown>>("SELECT * FROM VoiceHistoryTable")
    .all();
  if (!row) throw new Error("There is no row to copy.");
  const names = Object.keys(row);
  const insert = database.prepare(
    `INSERT INTO VoiceHistoryTable (${names}) VALUES (${names.map((name) => `@${name}`)})`,
  );
  database.transaction(() => {
    for (let age = 1; age < ROW_COUNT; age++) {
      const created_at = Number(row.created_at) - age * 60_000;
      insert.run({ ...row, id: randomUUID(), audio_id: randomUUID(), created_at });
    }
  })();
}

function replayDatabaseCall(database: Sqlite, call: string, args: unknown[]): void {
  if (call === "DatabaseModule.select") {
    const [, sql, values] = args as [string, ...SqlStatement];
    database.prepare(sql).all(...values);
    return;
  }
  const [, statements] = args as [string, SqlStatement[]];
  database
    .transaction(() => {
      for (const [sql, values] of statements) {
        // Replace the last value, because it is the row's ID, which must be unique.
        database.prepare(sql).run(...values.with(-1, randomUUID()));
      }
    })
    .immediate();
}

async function measureTime(run: () => unknown): Promise<number> {
  const start = performance.now();
  await run();
  return performance.now() - start;
}
