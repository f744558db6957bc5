import { existsSync, readdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import { finish, pass } from "../../../phone/testing/fakeTime";
import type { TestPhone } from "../../../phone/testing/phone";
import { openDictation } from "../voice/testing/openDictation";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const load = async () => ({
  ...(await import("./recoverRecordings")),
  ...(await import("./voiceHistoryService")),
});

/** Dictates for so many milliseconds, until the system kills the keyboard. */
async function dictateUntilKilled(length: number) {
  vi.spyOn(console, "log").mockImplementation(() => {});
  const app = await openDictation();
  vi.useFakeTimers({ now: Date.now() });
  await finish(app.session.startRecording());
  await pass(length);
  app.session.destroy();
  return app;
}

/** The keyboard's next run has put things in order. */
async function restart(phone: TestPhone) {
  const { recoverRecordings, voiceHistoryService } = await phone.run("keyboard", load);
  await pass(1000);
  await finish(recoverRecordings(Date.now()));
  const rows = await finish(voiceHistoryService.repository.getAll());
  return rows.map(({ status, duration, audio_local_path: path }) => ({
    status,
    duration: Math.round(duration ?? 0),
    isThere: existsSync(path ?? ""),
  }));
}

const recordings = (phone: TestPhone) => {
  const audio = join(phone.folder, "documents/audio");
  return readdirSync(audio).map((name) => readdirSync(join(audio, name)));
};

it("a dictation that the system has killed can be sent again", async () => {
  const { phone } = await dictateUntilKilled(4200);
  expect(await restart(phone)).toEqual([{ status: "error", duration: 4, isThere: true }]);
  expect(recordings(phone)).toEqual([["record_audio.ogg"]]);
});

it("finds a recording that has no row yet, once", async () => {
  const { phone, voiceHistoryService } = await dictateUntilKilled(4200);
  await finish(voiceHistoryService.repository.deleteAll());
  const found = [{ status: "error", duration: 4, isThere: true }];
  expect(await restart(phone)).toEqual(found);
  expect(await restart(phone)).toEqual(found);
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
