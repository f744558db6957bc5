import { randomUUID } from "node:crypto";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { runnerImport } from "vite";
import { Phone } from "../phone/core/Phone";
import { DataFolder } from "../phone/process/DataFolder";
import { LocalComputer } from "../phone/process/LocalComputer";
import buildValues from "../scripts/build-values.cjs";
import { Sqlite } from "../server/Sqlite";
import type { SqlStatement } from "../src/foundation/native/DatabaseModule";
import { VoiceSessionModeEnum } from "../src/foundation/native/stored/voiceEnums";
import type { StartAudioMessage } from "../src/services/voice/startAudioMessage";
import { compare, rounds } from "./report";

const ROWS = 50_000;
const ROUNDS = rounds(200);

const MODE = VoiceSessionModeEnum.TRANSCRIPT;
const TEXT = "I will be ten minutes late for the meeting. ".repeat(4);
const START = {
  audio_id: "a1",
  audio_context: {
    device_environment: { locale: "en-US" },
    active_application: { app_identifier: "com.example.notes" },
    text_insertion_point: { cursor_state: { full_field_content: TEXT.repeat(10) } },
  },
} as StartAudioMessage;

/** The history list's pages and a new dictation, against the same statements by hand. */
export default async function history(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), "phone-"));
  const phone = new Phone({ computer: new LocalComputer(new DataFolder(folder)) });
  globalThis.phoneBridge = phone.connect("main");
  phone.own.call("StorageModule", "set", ["shared", { userInfo: { auth: { user_id: "u1" } } }]);
  const { voiceHistoryService } = await load();
  const add = () =>
    voiceHistoryService.addHistoryWithStartAudioParams(START, "/audio/a/a.ogg", MODE);
  const { id } = await add();
  await voiceHistoryService.updateHistoryById(id, { status: "transcript", refined_text: TEXT });

  const file = new Sqlite(join(folder, "documents/talvoranDB.db"));
  file.pragma("journal_mode = TRUNCATE");
  file.pragma("synchronous = NORMAL");
  fill(file);

  const page = (page: number) => () =>
    voiceHistoryService.getPaginationHistories({
      page,
      pageSize: 20,
      sortKey: "created_at",
      sortOrder: "desc",
    });
  for (const [name, run] of [
    ["the first page", page(1)],
    ["the next page", page(2)],
    ["a new row", add],
  ] as const) {
    const before = phone.log().length;
    await run();
    const calls = phone
      .log()
      .slice(before)
      .filter(({ name }) => name.startsWith("DatabaseModule."));
    const byHand = () => {
      for (const call of calls) replay(file, call.name, call.detail as unknown[]);
    };
    const times = { byHand: [] as number[], service: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      times.byHand.push(await timeOf(byHand));
      times.service.push(await timeOf(run));
    }
    compare([`${name}: the bare driver`, times.byHand], [`${name}: the history`, times.service]);
  }
  rmSync(folder, { recursive: true });
}

/** The service as an app loads it, on the phone that is connected. */
async function load() {
  const at = (path: string) => resolve(import.meta.dirname, "..", path);
  const { module } = await runnerImport<
    typeof import("../src/services/history/voiceHistoryService")
  >(at("src/services/history/voiceHistoryService.ts"), {
    configFile: false,
    logLevel: "error",
    define: { BUILD_VALUES: JSON.stringify(buildValues()), __DEV__: "false" },
    resolve: { alias: { "react-native": at("phone/react-native/system.ts") } },
  });
  return module;
}

/** Copies the one row there is, each copy a minute older. */
function fill(file: Sqlite): void {
  const [row] = file.prepare<[], Record<string, unknown>>("SELECT * FROM VoiceHistoryTable").all();
  if (!row) throw new Error("There is no row to copy.");
  const names = Object.keys(row);
  const insert = file.prepare(
    `INSERT INTO VoiceHistoryTable (${names}) VALUES (${names.map((name) => `@${name}`)})`,
  );
  file.transaction(() => {
    for (let age = 1; age < ROWS; age++) {
      const created_at = Number(row.created_at) - age * 60_000;
      insert.run({ ...row, id: randomUUID(), audio_id: randomUUID(), created_at });
    }
  })();
}

function replay(file: Sqlite, call: string, args: unknown[]): void {
  if (call === "DatabaseModule.select") {
    const [, sql, values] = args as [string, ...SqlStatement];
    file.prepare(sql).all(...values);
    return;
  }
  const [, statements] = args as [string, SqlStatement[]];
  file
    .transaction(() => {
      for (const [sql, values] of statements) {
        // Only the id has to be another one.
        file.prepare(sql).run(...values.with(-1, randomUUID()));
      }
    })
    .immediate();
}

async function timeOf(run: () => unknown): Promise<number> {
  const start = performance.now();
  await run();
  return performance.now() - start;
}
