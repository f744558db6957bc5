import { afterEach, expect, it, vi } from "vitest";
import { finish, pass } from "../../../phone/testing/fakeTime";
import type { Rule } from "../../../server/Control";
import { where } from "../history/sqlite/query";
import { openDictation } from "./testing/openDictation";

const DICTATIONS = 200;
const SEED = Number(process.env.SEED ?? Date.now() % 1_000_000);

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Numbers from 0 to 1 that are the same for the same seed. */
function numbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

const TROUBLES: Partial<Rule>[] = [
  { at: "clip", drop: true },
  { at: "start_audio", drop: true },
  { at: "end_audio", drop: true },
  { at: "result", close: { code: 1011 } },
  { at: "result", text: "", silent: true, send: [{ K: "refine_error", V: { detail: "Refused" } }] },
];

it(`ends every one of ${DICTATIONS} dictations, whatever happens to it (SEED=${SEED})`, async () => {
  for (const level of ["log", "warn", "error"] as const) {
    vi.spyOn(console, level).mockImplementation(() => {});
  }
  const { session, server, phone, answer, voiceHistoryService, microphoneRecorderService } =
    await openDictation();
  vi.useFakeTimers({ now: Date.now() });
  const random = numbers(SEED);
  const below = (limit: number) => Math.floor(random() * limit);
  const outcomes: Record<string, number> = {};
  let seen = 0;

  for (let count = 0; count < DICTATIONS; count++) {
    const name = `dictation ${count}`;
    server.control.reset();
    const trouble = random() < 0.2 ? TROUBLES[below(TROUBLES.length)] : undefined;
    if (trouble) answer({ ...trouble });
    answer({ text: name, times: 0 });
    answer({ path: "/ai/voice_flow", at: undefined, text: name, times: 0 });

    const started = session.startRecording();
    const isCancelled = random() < 0.15;
    await pass(below(isCancelled ? 300 : 5000));
    if (isCancelled) await finish(session.cancelRecording());
    await finish(started);
    const stopped = session.stopRecording();
    if (random() < 0.1) {
      await pass(below(20));
      await finish(session.cancelRecording());
    }
    await finish(stopped);

    for (let waits = 0; session.state.status === "processing"; waits++) {
      expect(waits, `${name} hangs`).toBeLessThan(1000);
      await pass(50);
      await new Promise((resolve) => setImmediateForReal(resolve));
    }
    await pass(200);
    const { status, refinedText } = session.state;
    outcomes[status] = (outcomes[status] ?? 0) + 1;
    if (status === "success") expect(refinedText).toBe(name);
    expect(microphoneRecorderService.state.status, `${name}: the microphone`).toBe("idle");
    expect(phone.isRecording, `${name}: the recorder`).toBe(false);
    const withoutEnd = voiceHistoryService.repository.getByQuery([where("status", "=", null)]);
    expect(await finish(withoutEnd), `${name}: its row`).toEqual([]);
    const clips = server.control.log(seen).flatMap(({ number, message }) => {
      seen = Math.max(seen, number);
      const { type, audio_id, index } = (message ?? {}) as Record<string, unknown>;
      return type === "set_audio_chunk_info" ? [`${audio_id} ${index}`] : [];
    });
    expect(new Set(clips).size, `${name}: a clip was sent twice`).toBe(clips.length);
  }
  expect(outcomes.success).toBeGreaterThan(DICTATIONS / 3);
}, 120_000);

const setImmediateForReal = setImmediate;
