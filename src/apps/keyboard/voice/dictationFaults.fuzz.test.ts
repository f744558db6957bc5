// @vitest-environment jsdom

import { existsSync, readdirSync, statSync } from "node:fs";
import { join } from "node:path";
import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { startLibrime } from "../../../../phone/process/composing/startLibrime";
import { typingPage } from "../../../../phone/process/keyboardsOf";
import { countMicrophones } from "../../../../phone/testing/countMicrophones";
import { FakeTextField } from "../../../../phone/testing/FakeTextField";
import { advanceTime, runTimersUntil } from "../../../../phone/testing/fakeTime";
import { fuzz } from "../../../../phone/testing/fuzz";
import { decodeOpus } from "../../../../phone/testing/speech";
import {
  hearTones,
  TONE_TIME,
  toneSpeech,
  toneWord,
  WORD_TIME,
} from "../../../../phone/testing/toneWords";
import type { Rule } from "../../../../server/Control";
import { Sqlite } from "../../../../server/Sqlite";
import type { TalvoranServer } from "../../../../server/startTalvoranServer";
import {
  decoded,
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

const REFUSED = {
  code: 4001,
  reason: JSON.stringify({ code: 10401, reason: "Signed out elsewhere" }),
};

/** What the server does to the next one that it hears. */
const ANSWERS: Record<string, Partial<Rule>> = {
  "cuts the line at a clip": { at: "clip", drop: true },
  "cuts the line at the start": { at: "start_audio", drop: true },
  "cuts the line at the end": { at: "end_audio", drop: true },
  "goes deaf": { at: "clip", delay: 60_000 },
  "breaks down": { at: "result", close: { code: 1011 } },
  "says nothing": { at: "result", silent: true },
  "is slow": { at: "result", delay: 30 },
  "takes no upload": { ...UPLOAD, status: 500 },
  "refuses the account": { at: "start_audio", close: REFUSED },
  "refuses the account late": { at: "clip", close: REFUSED },
  "refuses the text": { at: "result", close: REFUSED },
  "fails without a word": { silent: true, send: [{ K: "error", V: {} }] },
};

/** Typed on a page that composes, and what stands there then. */
const WORDS_TYPED = { r: "ㄱ", rmf: "글", dkssud: "안녕" };

/** What else people do while they dictate. */
const MOVES = {
  "touch the notice": (speaker: Speaker) => speaker.touch(),
  "go to another field": (speaker: Speaker) => speaker.goTo(1),
  "go to a password field": (speaker: Speaker) => speaker.goTo(2),
  "go to another app": (speaker: Speaker) => speaker.goTo(3),
  "look at another app": (speaker: Speaker) => {
    speaker.goTo(3);
    speaker.goTo(0);
  },
};

const dictation = fc.record({
  typed: fc.option(fc.constantFrom(...(Object.keys(WORDS_TYPED) as (keyof typeof WORDS_TYPED)[])), {
    freq: 2,
  }),
  /** In milliseconds, until the other app tells of a change. */
  reportDelay: fc.constantFrom(0, 0, 0, 40, 400, 1000),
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
  /** A part of the phone that fails for a while, in milliseconds. */
  outage: fc.option(
    fc.record({
      step: fc.constantFrom("StorageModule", "FileSystemModule", "DatabaseModule"),
      at: fc.nat(6000),
      lasts: fc.constantFrom(100, 1000),
    }),
    { freq: 3 },
  ),
  answer: fc.option(fc.constantFrom(...Object.keys(ANSWERS)), { freq: 2 }),
  /** In milliseconds, which the server takes for each recording. */
  thinks: fc.constantFrom(0, 0, 0, 0, 0, 0, 0, 1000, 24_000),
  /** Somebody touches the notice of a failure, and goes on. */
  isFailureTouched: fc.boolean(),
  isHistoryLocked: fc.nat(9).map((one) => one === 0),
  end: fc.constantFrom("stop", "stop", "stop", "stop", "cancel", "leave", "cancel and again"),
  secondTap: fc.option(fc.nat(290), { freq: 4 }),
  /** In milliseconds, as the storage takes for each step. */
  storage: fc.constantFrom(0, 0, 20, 150),
  stall: fc.option(fc.record({ at: fc.nat(8000), lasts: fc.constantFrom(100, 600, 3000) })),
  /** In minutes. */
  clock: fc.option(fc.record({ at: fc.nat(8000), by: fc.constantFrom(-300, -1, 1, 20) }), {
    freq: 4,
  }),
  moves: fc.array(
    fc.record({
      at: fc.nat(8000),
      move: fc.constantFrom(...(Object.keys(MOVES) as (keyof typeof MOVES)[])),
    }),
    {
      maxLength: 2,
    },
  ),
});
type Dictation = ReturnType<typeof dictation.generate>["value"];

/** How long the user waits for the text at most. */
const PATIENCE = 60_000;
/** The same, when the server has said that there will be none. */
const PATIENCE_TOLD = 15_000;
/** So much of a recording may lie in no file yet when the disk is full, or the keyboard is killed. */
const UNWRITTEN = 1100;
const STEP = 25;
/** So many different ones there are: whoever writes one twice is found out. */
const WORDS = 20;

const realTimeout = setTimeout;

interface Session {
  begin: number;
  end: number;
  audioId: string;
  /** Of what is said into a password field nothing is kept. */
  isSecret: boolean;
}

const MAIL = "com.example.mail";

/** Somebody dictates all day long, and speaks all the time. */
class Speaker {
  readonly sessions: Session[] = [];
  readonly openMicrophones: () => number;
  /** What there is to write into, new for each dictation. */
  fields: FakeTextField[] = [];
  /** How long the phone may take to do what it is asked for. */
  slowest = 0;
  /** By the name of the dictation: the field for which it was, and every text that has come. */
  readonly #asked = new Map<string, FakeTextField>();
  readonly #texts = new Map<string, number[]>();
  readonly #heard = new Set<string>();
  /** Refused, cancelled or left, or its notice was taken away. */
  readonly #givenUp = new Set<string>();
  /** Since when the keyboard shows a recording that nobody hears. */
  #seemsToListen = performance.now();
  #spokenSince = 0;

  constructor(
    readonly keyboard: VoiceKeyboard,
    readonly server: ThinkingServer,
  ) {
    const { phone } = keyboard;
    const { countRecording } = phone;
    phone.countRecording = (change) => {
      const now = performance.now();
      const { audioId, field } = keyboard.useDictation.getState();
      const isSecret = field?.keyboardType === 7;
      const end = Number.POSITIVE_INFINITY;
      if (change === 1) this.sessions.push({ begin: now, end, audioId, isSecret });
      else for (const session of this.sessions) session.end = Math.min(session.end, now);
      countRecording.call(phone, change);
    };
    this.openMicrophones = countMicrophones(phone);
    keyboard.useDictation.subscribe(({ status, audioId }, before) => {
      const isNew = status === "starting" && audioId !== before.audioId;
      if (isNew) this.#asked.set(audioId, phone.field.target as FakeTextField);
      if (status === "recording") this.#heard.add(audioId);
      if (status === "error" && before.status === "starting") this.#givenUp.add(before.audioId);
    });
    const note = (audioId: string, text: string) => {
      // Of two ways the quicker one counts; the other may take until the next dictation.
      if (this.#asked.has(audioId) && !this.#texts.has(audioId))
        this.#texts.set(audioId, tonesIn(text));
    };
    keyboard.voiceRecorderService.addListener("onWebSocketReceiveMessage", (message) => {
      const { refine_completed: result } = message;
      if (result) note(result.audio_id, result.refined_text);
    });
    keyboard.voiceRetryService.addListener("onRetryHistoryChange", (_, change) => {
      if ("refinedText" in change) note(change.audioId, change.refinedText);
    });
  }

  get status() {
    return this.keyboard.shown().status;
  }

  speak(): void {
    this.#spokenSince = performance.now();
    // Nobody waits for its end.
    this.keyboard.phone.microphone.play(toneSpeech(WORDS)).catch(() => {});
  }

  /** The words that were spoken as a whole while the recorder ran. */
  wordsIn({ begin, end }: Pick<Session, "begin" | "end">): number[] {
    const words: number[] = [];
    for (let word = 0; word < WORDS; word++) {
      const start = this.#spokenSince + word * WORD_TIME;
      if (start >= begin && start + TONE_TIME <= end - 2 * STEP) words.push(toneWord(word));
    }
    return words;
  }

  /** Lets time pass, in which the keyboard must not only seem to listen. */
  async live(milliseconds: number): Promise<void> {
    const { phone } = this.keyboard;
    for (const end = performance.now() + milliseconds; performance.now() < end; ) {
      await advanceTime(Math.min(STEP, end - performance.now()));
      const isHeard = phone.isRecording || this.status !== "recording";
      if (isHeard) this.#seemsToListen = performance.now();
      const silence = performance.now() - this.#seemsToListen;
      expect(silence, "only seems to listen").toBeLessThan(this.slowest);
    }
  }

  /** Until the text is there, or a notice. */
  async wait(patience = PATIENCE): Promise<void> {
    for (const end = performance.now() + patience; this.status === "processing"; ) {
      expect(performance.now(), "hangs").toBeLessThan(end);
      await this.live(50);
      await decoded();
      // Sockets know only the real time.
      await new Promise((resolve) => realTimeout(resolve, 2));
    }
  }

  tap(): void {
    if (this.status === "error") this.touch();
    this.keyboard.tap();
  }

  /** Anywhere on the keyboard: what it says goes, and nothing else. */
  touch(): void {
    if (this.status === "error") this.#giveUp();
    this.keyboard.forgetError();
  }

  cancel(): void {
    this.#giveUp();
    this.keyboard.cancel();
  }

  async stop(): Promise<void> {
    // What the last tap has begun is shown by then.
    await this.live(100);
    while (this.status === "recording") {
      this.tap();
      await this.live(100);
    }
  }

  /** On another page, from which they turn to this one. */
  async type(keys: string): Promise<void> {
    // Nobody finds a key before the keyboard is there.
    await this.live(100);
    const { inputMethodEngineService: engine, keyboardInputService: input } = this.keyboard;
    await runTimersUntil(engine.initialize(typingPage("ko-KR:dubeolsik")));
    const touches = [...keys].map((key) => input.type(() => engine.processChar(key)));
    await runTimersUntil(Promise.all([...touches, engine.leave()]));
    await this.live(100);
  }

  start(): void {
    this.fields = [
      new FakeTextField(),
      new FakeTextField(),
      new FakeTextField(undefined, 7),
      new FakeTextField(MAIL),
    ];
    this.#asked.clear();
    this.#texts.clear();
    this.keyboard.phone.show("notes");
    this.goTo(0);
  }

  goTo(index: number): void {
    const { phone } = this.keyboard;
    const field = this.fields[index] as FakeTextField;
    if (field.appId !== phone.field.target?.appId) this.#giveUp();
    phone.focusField(field);
  }

  leave(): void {
    this.#giveUp();
    this.keyboard.phone.blurField();
  }

  /** What ends before the keyboard knows that it hears leaves nothing. */
  isKept({ audioId, isSecret }: Session): boolean {
    return !isSecret && (this.#heard.has(audioId) || !this.#givenUp.has(audioId));
  }

  #giveUp(): void {
    this.#givenUp.add(this.keyboard.useDictation.getState().audioId);
  }

  get written(): number[] {
    return this.fields.flatMap(({ text }) => tonesIn(text));
  }

  /** Every text that has come stands once in the app for which it was spoken. */
  expectTexts(): void {
    const { written } = this;
    expect(new Set(written).size, `${written} was written twice`).toBe(written.length);
    for (const [audioId, words] of this.#texts) {
      const asked = this.#asked.get(audioId);
      for (const field of this.fields) {
        if (!tonesIn(field.text).some((word) => words.includes(word))) continue;
        expect(field.appId, "the app").toBe(asked?.appId);
        if (field.keyboardType === 7) expect(field, "the password field").toBe(asked);
      }
      if (!this.#givenUp.has(audioId))
        expect(holds(written, words), `${words} in ${written}`).toBe(true);
    }
  }

  /** Where nobody waited for a text any more, the history has it. */
  async expectRows(): Promise<void> {
    const rows = await runTimersUntil(this.keyboard.voiceHistoryService.repository.getAll());
    const failed = rows.filter(({ status }) => status === "error").map((row) => row.audio_id);
    expect(failed.filter((audioId) => this.#texts.has(audioId ?? ""))).toEqual([]);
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
  const { trouble, outage, answer, storage, stall, clock } = plan;
  const known = new Set(foldersOf(keyboard));
  sessions.length = 0;
  // The last start may have led to the main app.
  speaker.start();

  const { openDelay, finishDelay, reportDelay, typed } = plan;
  change({ openDelay, finishDelay, reportDelay });
  server.thinks = plan.thinks;
  phone.trouble = (step) => (/^(Storage|Database)/.test(step) ? { delay: storage } : {});
  // A phone that has just got its microphone back opens it twice.
  speaker.slowest =
    200 + 2 * (plan.openDelay + plan.finishDelay) + 10 * storage + (stall?.lasts ?? 0);
  if (typed) await speaker.type(typed);
  if (answer) server.control.addRule({ path: SOCKET, at: "result", ...ANSWERS[answer] });
  lockHistory(phone.folder, plan.isHistoryLocked);
  let isGoodAgain = !trouble;
  let diskFullAt = Number.POSITIVE_INFINITY;
  if (trouble) {
    const [bad, good] = TROUBLES[trouble.what];
    setTimeout(() => {
      if ("diskSize" in bad) diskFullAt = performance.now();
      change(bad);
      setTimeout(() => {
        change(good);
        isGoodAgain = true;
      }, trouble.lasts);
    }, trouble.at);
  }
  if (outage) setTimeout(() => phone.failFor(outage.lasts, outage.step), outage.at);
  if (stall) setTimeout(() => phone.stall(stall.lasts), stall.at);
  const shiftClock = (minutes: number) => vi.setSystemTime(Date.now() + minutes * 60_000);
  if (clock) setTimeout(() => shiftClock(clock.by), clock.at);
  for (const { at, move } of plan.moves) setTimeout(() => MOVES[move](speaker), at);

  speaker.speak();
  speaker.tap();
  if (plan.secondTap !== null) {
    await speaker.live(plan.secondTap);
    speaker.tap();
  }
  await speaker.live(plan.speaks);
  if (plan.end === "stop") await speaker.stop();
  if (plan.end === "leave") speaker.leave();
  if (plan.end.startsWith("cancel")) speaker.cancel();
  if (plan.end === "cancel and again") {
    await speaker.live(plan.speaks % 100);
    speaker.tap();
    await speaker.live(plan.speaks);
    await speaker.stop();
  }
  // By a wrong clock the server refuses the upload, too.
  const isCutOff = clock || trouble?.what === "the network is gone" || plan.thinks > PATIENCE_TOLD;
  const isTold = answer === "fails without a word" && !isCutOff;
  await speaker.wait(isTold ? PATIENCE_TOLD : PATIENCE);

  expectClipsOnce(server);
  if (plan.isFailureTouched) speaker.touch();

  // In a better moment, and where it began, the user asks again for what has failed.
  await speaker.live(8000);
  await speaker.stop();
  await speaker.wait();
  while (!isGoodAgain) await speaker.live(100);
  server.control.reset();
  server.thinks = 0;
  if (phone.field.target?.appId === speaker.fields[0]?.appId) speaker.goTo(0);
  await speaker.live(100);
  for (let tries = 0; speaker.status === "error" && keyboard.shown().audioId; tries++) {
    expect(tries, "no text, however often it is asked for").toBeLessThan(3);
    keyboard.retry();
    await speaker.live(100);
    await speaker.wait();
    await speaker.live(100);
  }
  phone.microphone.stopPlaying();
  await speaker.live(3500);

  expect(["idle", "success"]).toContain(speaker.status);
  expect([phone.isRecording, speaker.openMicrophones()], "the microphone at rest").toEqual([
    false,
    0,
  ]);
  speaker.expectTexts();
  await speaker.expectRows();
  if (typed) expect(speaker.fields[0]?.text).toContain(WORDS_TYPED[typed]);
  if (clock) shiftClock(-clock.by);
  const sounds = foldersOf(keyboard)
    .filter((folder) => !known.has(folder))
    .map(wordsOnDisk);
  for (const session of sessions) {
    const end = Math.min(session.end, diskFullAt - UNWRITTEN);
    const isLong = end - session.begin > 600;
    const words = isLong && speaker.isKept(session) ? speaker.wordsIn({ ...session, end }) : [];
    const isThere = [speaker.written, ...sounds].some((heard) => holds(heard, words));
    expect(isThere, `${words} in ${speaker.written} or ${sounds.join(" or ")}`).toBe(true);
  }
}

type ThinkingServer = TalvoranServer & { thinks: number };

/** By the clock of that day. */
async function startThinkingServer(): Promise<ThinkingServer> {
  const server = Object.assign(await startToneServer(), { thinks: 0 });
  const { dictation } = server;
  const answer = dictation.answer.bind(dictation);
  vi.spyOn(dictation, "answer").mockImplementation(async (question) => {
    if (server.thinks > 0) await new Promise((resolve) => setTimeout(resolve, server.thinks));
    return answer(question);
  });
  return server;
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
  const rows = await runTimersUntil(keyboard.voiceHistoryService.repository.getAll());
  expect(rows.filter(({ status }) => status === null)).toEqual([]);
  const paths = rows.map(({ audio_local_path }) => audio_local_path ?? "").sort();
  const recordings = foldersOf(keyboard).map((folder) => join(folder, "record_audio.ogg"));
  expect(paths).toEqual(recordings.sort());
}

const day = fc.record({
  dictations: fc.array(dictation, { minLength: 1, maxLength: 20, size: "max" }),
  killedAfter: fc.nat(4000),
});

fuzz("no word is lost on the worst of days", { all: 200, share: 3 }, async () => {
  const server = await startThinkingServer();
  // By the real clock.
  await startLibrime();
  vi.useFakeTimers({ now: Date.now() });
  return fc.asyncProperty(day, async ({ dictations, killedAfter }) => {
    server.control.reset();
    const keyboard = await openVoiceKeyboard(server);
    const speaker = new Speaker(keyboard, server);
    for (const plan of dictations) await dictate(speaker, plan);

    lockHistory(keyboard.phone.folder, false);
    speaker.sessions.length = 0;
    speaker.start();
    speaker.speak();
    speaker.tap();
    await speaker.live(killedAfter);
    const [killed] = speaker.sessions.slice(-1);
    const words = killed
      ? speaker.wordsIn({ ...killed, end: Math.min(killed.end, performance.now() - UNWRITTEN) })
      : [];
    keyboard.kill();
    const next = await openVoiceKeyboard(server, keyboard.phone);
    await advanceTime(1000);
    await runTimersUntil(next.recoverRecordings());
    await expectOrder(next);
    expect(foldersOf(next).some((folder) => holds(wordsOnDisk(folder), words)) || !words[0]).toBe(
      true,
    );
    next.kill();
  });
});
