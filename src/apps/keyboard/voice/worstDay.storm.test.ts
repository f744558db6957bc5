// @vitest-environment jsdom
import { existsSync, readdirSync, statSync } from "node:fs";
import { join } from "node:path";
import Sqlite from "better-sqlite3";
import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { countMicrophones } from "../../../../phone/testing/countMicrophones";
import { finish, pass } from "../../../../phone/testing/fakeTime";
import { decodeOpus } from "../../../../phone/testing/speech";
import { storm } from "../../../../phone/testing/storm";
import {
  hearTones,
  TONE_TIME,
  toneSpeech,
  toneWord,
  WORD_TIME,
} from "../../../../phone/testing/toneWords";
import type { Rule } from "../../../../server/Control";
import type { TalvoranServer } from "../../../../server/startTalvoranServer";
import {
  openVoiceKeyboard,
  startToneServer,
  tonesIn,
  type VoiceKeyboard,
} from "./testing/openVoiceKeyboard";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const SOCKET = "/ws/rt_voice_flow";
const UPLOAD = { path: "/ai/voice_flow", at: undefined };

/** What goes wrong, and what makes it good again. */
const TROUBLES = {
  "the network is gone": [{ online: false }, { online: true }],
  "another app takes the microphone": [{ microphoneTaken: true }, { microphoneTaken: false }],
  "somebody calls": [{ phoneCall: true }, { phoneCall: false }],
  "the microphone breaks": [{ microphoneBroken: true }, { microphoneBroken: false }],
  "the disk is full": [{ diskSize: 0 }, { diskSize: 2 ** 31 }],
} as const;

/** What the server does to the next one that it hears. */
const ANSWERS: Record<string, Partial<Rule>> = {
  "cuts the line at a clip": { at: "clip", drop: true },
  "cuts the line at the start": { at: "start_audio", drop: true },
  "cuts the line at the end": { at: "end_audio", drop: true },
  "breaks down": { at: "result", close: { code: 1011 } },
  "says nothing": { at: "result", silent: true },
  "is slow": { at: "result", delay: 30 },
  "takes no upload": { ...UPLOAD, status: 500 },
};

const dictation = fc.record({
  /** In milliseconds: how slow the phone is. */
  openDelay: fc.constantFrom(0, 0, 50, 250),
  finishDelay: fc.constantFrom(0, 10, 60, 300),
  speaks: fc.nat(5000),
  trouble: fc.option(
    fc.record({
      what: fc.constantFrom(...(Object.keys(TROUBLES) as (keyof typeof TROUBLES)[])),
      at: fc.oneof(fc.nat(400), fc.nat(6000)),
      lasts: fc.constantFrom(0, 50, 1000, 10_000),
    }),
  ),
  answer: fc.option(fc.constantFrom(...Object.keys(ANSWERS)), { freq: 2 }),
  isHistoryLocked: fc.nat(9).map((one) => one === 0),
  end: fc.constantFrom("stop", "stop", "stop", "stop", "cancel", "leave", "cancel and again"),
  secondTap: fc.option(fc.nat(290), { freq: 4 }),
});
type Dictation = ReturnType<typeof dictation.generate>["value"];

/** How long the user waits for the text at most. */
const PATIENCE = 60_000;
/** So much of a recording may lie in no file yet when the disk is full, or the keyboard is killed. */
const UNWRITTEN = 1100;
const STEP = 25;

const realTimeout = setTimeout;

interface Session {
  begin: number;
  end: number;
}

/** Somebody dictates all day long, and speaks all the time. */
class Speaker {
  readonly sessions: Session[] = [];
  readonly openMicrophones: () => number;
  /** Since when the keyboard shows a recording that nobody hears. */
  #seemsToListen = Date.now();
  #spokenSince = 0;

  constructor(
    readonly keyboard: VoiceKeyboard,
    readonly server: TalvoranServer,
  ) {
    const { phone } = keyboard;
    const { countRecording } = phone;
    phone.countRecording = (change) => {
      if (change === 1) this.sessions.push({ begin: Date.now(), end: Number.POSITIVE_INFINITY });
      else for (const session of this.sessions) session.end = Math.min(session.end, Date.now());
      countRecording.call(phone, change);
    };
    this.openMicrophones = countMicrophones(phone);
  }

  get status() {
    return this.keyboard.shown().status;
  }

  speak(): void {
    this.#spokenSince = Date.now();
    // Nobody waits for its end.
    this.keyboard.phone.microphone.play(toneSpeech(60)).catch(() => {});
  }

  /** The words that were spoken as a whole while the recorder ran. */
  wordsIn({ begin, end }: Session): number[] {
    const words: number[] = [];
    for (let word = 0; word < 60; word++) {
      const start = this.#spokenSince + word * WORD_TIME;
      if (start >= begin && start + TONE_TIME <= end - 2 * STEP) words.push(toneWord(word));
    }
    return words;
  }

  /** Lets time pass, in which the keyboard must not only seem to listen. */
  async live(milliseconds: number): Promise<void> {
    const { phone } = this.keyboard;
    const { openDelay, finishDelay } = phone.settings.now;
    for (const end = Date.now() + milliseconds; Date.now() < end; ) {
      await pass(Math.min(STEP, end - Date.now()));
      const isHeard = phone.isRecording || this.status !== "recording";
      if (isHeard) this.#seemsToListen = Date.now();
      const silence = Date.now() - this.#seemsToListen;
      // A phone that has just got its microphone back opens it twice.
      const slowest = 200 + 2 * (openDelay + finishDelay);
      expect(silence, "only seems to listen").toBeLessThan(slowest);
    }
  }

  /** Until the text is there, or a notice. */
  async wait(): Promise<void> {
    for (const end = Date.now() + PATIENCE; this.status === "processing"; ) {
      expect(Date.now(), "hangs").toBeLessThan(end);
      await this.live(50);
      // Sockets and decoders know only the real time.
      await new Promise((resolve) => realTimeout(resolve, 2));
    }
  }

  async stop(): Promise<void> {
    // What the last tap has begun is shown by then.
    await this.live(100);
    while (this.status === "recording") {
      this.keyboard.tap();
      await this.live(100);
    }
  }
}

/** Whether the words stand there, all of them and in their order. */
const holds = (heard: number[], words: number[]) =>
  `,${heard},`.includes(`,${words},`.replace(",,", ","));

const foldersOf = ({ phone }: VoiceKeyboard): string[] => {
  const audio = join(phone.folder, "documents/audio");
  return existsSync(audio) ? readdirSync(audio).map((name) => join(audio, name)) : [];
};

function wordsOnDisk(folder: string): number[] {
  const file = join(folder, "record_audio.ogg");
  // A start on a full disk leaves an empty one.
  return statSync(file).size > 0 ? hearTones(decodeOpus(file)) : [];
}

async function dictate(speaker: Speaker, plan: Dictation): Promise<void> {
  const { keyboard, server, sessions } = speaker;
  const { phone, change } = keyboard;
  const { trouble, answer } = plan;
  const known = new Set(foldersOf(keyboard));
  sessions.length = 0;
  // The last start may have led to the main app.
  phone.show("notes");
  phone.focusText();

  change({ openDelay: plan.openDelay, finishDelay: plan.finishDelay });
  if (answer) server.control.addRule({ path: SOCKET, at: "result", ...ANSWERS[answer] });
  lockHistory(phone.folder, plan.isHistoryLocked);
  let isGoodAgain = !trouble;
  let diskFullAt = Number.POSITIVE_INFINITY;
  if (trouble) {
    const [bad, good] = TROUBLES[trouble.what];
    setTimeout(() => {
      if ("diskSize" in bad) diskFullAt = Date.now();
      change(bad);
      setTimeout(() => {
        change(good);
        isGoodAgain = true;
      }, trouble.lasts);
    }, trouble.at);
  }

  speaker.speak();
  keyboard.tap();
  if (plan.secondTap !== null) {
    await speaker.live(plan.secondTap);
    keyboard.tap();
  }
  await speaker.live(plan.speaks);
  if (plan.end === "stop") await speaker.stop();
  if (plan.end === "leave") keyboard.endDictation();
  if (plan.end.startsWith("cancel")) keyboard.cancel();
  if (plan.end === "cancel and again") {
    await speaker.live(plan.speaks % 100);
    keyboard.tap();
    await speaker.live(plan.speaks);
    await speaker.stop();
  }
  await speaker.wait();

  expectClipsOnce(server);

  // In a better moment the user asks again for what has failed.
  while (!isGoodAgain) await speaker.live(100);
  server.control.reset();
  await speaker.live(100);
  for (let tries = 0; speaker.status === "error" && keyboard.shown().audioId; tries++) {
    expect(tries, "no text, however often it is asked for").toBeLessThan(3);
    keyboard.retry();
    await speaker.live(100);
    await speaker.wait();
    await speaker.live(100);
  }
  const { refinedText = "" } = keyboard.shown();
  phone.microphone.stopPlaying();
  await speaker.live(3500);
  expect(phone.text.text).toContain(refinedText);

  expect(["idle", "success"]).toContain(speaker.status);
  expect([phone.isRecording, speaker.openMicrophones()], "the microphone at rest").toEqual([
    false,
    0,
  ]);
  const sounds = foldersOf(keyboard)
    .filter((folder) => !known.has(folder))
    .map(wordsOnDisk);
  const written = tonesIn(phone.text.text);
  for (const session of sessions) {
    const end = Math.min(session.end, diskFullAt - UNWRITTEN);
    const words = end - session.begin > 600 ? speaker.wordsIn({ ...session, end }) : [];
    const isThere = [written, ...sounds].some((heard) => holds(heard, words));
    expect(isThere, `${words} in ${written} or ${sounds.join(" or ")}`).toBe(true);
  }
}

function expectClipsOnce(server: TalvoranServer): void {
  const clips = server.control.log().flatMap(({ message }) => {
    const { type, audio_id, index } = (message ?? {}) as Record<string, unknown>;
    return type === "set_audio_chunk_info" ? [`${audio_id} ${index}`] : [];
  });
  expect(new Set(clips).size, "a clip was sent twice").toBe(clips.length);
}

/** A row that is written then fails, as in a file that another program holds. */
function lockHistory(folder: string, isLocked: boolean): void {
  const file = new Sqlite(join(folder, "documents/talvoranDB.db"));
  file.exec("DROP TRIGGER IF EXISTS locked");
  if (isLocked) {
    file.exec(
      "CREATE TRIGGER locked BEFORE INSERT ON VoiceHistoryTable BEGIN SELECT RAISE(ABORT, 'locked'); END",
    );
  }
  file.close();
}

/** Every recording has a row that can be sent again, and every row its recording. */
async function expectOrder(keyboard: VoiceKeyboard): Promise<void> {
  const rows = await finish(keyboard.voiceHistoryService.repository.getAll());
  expect(rows.filter(({ status }) => status === null)).toEqual([]);
  const paths = rows.map(({ audio_local_path }) => audio_local_path ?? "").sort();
  const recordings = foldersOf(keyboard).map((folder) => join(folder, "record_audio.ogg"));
  expect(paths).toEqual(recordings.sort());
}

const day = fc.record({
  dictations: fc.array(dictation, { minLength: 1, maxLength: 20, size: "max" }),
  killedAfter: fc.nat(4000),
});

storm("no word is lost on the worst of days", { all: 200, share: 3 }, async () => {
  for (const level of ["log", "warn", "error"] as const) {
    vi.spyOn(console, level).mockImplementation(() => {});
  }
  const server = await startToneServer();
  vi.useFakeTimers({ now: Date.now() });
  return fc.asyncProperty(day, async ({ dictations, killedAfter }) => {
    server.control.reset();
    const keyboard = await openVoiceKeyboard(server);
    const speaker = new Speaker(keyboard, server);
    for (const plan of dictations) await dictate(speaker, plan);

    lockHistory(keyboard.phone.folder, false);
    speaker.sessions.length = 0;
    keyboard.phone.show("notes");
    keyboard.phone.focusText();
    speaker.speak();
    keyboard.tap();
    await speaker.live(killedAfter);
    const [killed] = speaker.sessions.slice(-1);
    const words = killed
      ? speaker.wordsIn({ ...killed, end: Math.min(killed.end, Date.now() - UNWRITTEN) })
      : [];
    keyboard.kill();
    const next = await openVoiceKeyboard(server, keyboard.phone);
    await pass(1000);
    await finish(next.recoverRecordings(Date.now()));
    await expectOrder(next);
    expect(foldersOf(next).some((folder) => holds(wordsOnDisk(folder), words)) || !words[0]).toBe(
      true,
    );
    next.kill();
  });
});
