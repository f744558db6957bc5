// @vitest-environment jsdom

import { existsSync, readdirSync, statSync } from "node:fs";
import { join } from "node:path";
import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { startLibrime } from "../../../../phone/process/composing/startLibrime";
import { createKeyboardEntry } from "../../../../phone/process/createKeyboardSettings";
import { FakeTextField } from "../../../../phone/testing/FakeTextField";
import { advanceTime, runTimersUntil } from "../../../../phone/testing/fakeTime";
import { fuzz } from "../../../../phone/testing/fuzz";
import { decodeOpus } from "../../../../phone/testing/speech";
import {
  createToneSpeech,
  getToneWord,
  recognizeTones,
  TONE_DURATION_MS,
  WORD_DURATION_MS,
} from "../../../../phone/testing/toneWords";
import { trackOpenMicrophones } from "../../../../phone/testing/trackOpenMicrophones";
import type { ResponseRule } from "../../../../server/ServerControl";
import { Sqlite } from "../../../../server/Sqlite";
import type { TalvoranServer } from "../../../../server/startTalvoranServer";
import {
  openVoiceKeyboard,
  parseToneWords,
  startToneServer,
  type VoiceKeyboard,
  waitForDecoder,
} from "./testing/openVoiceKeyboard";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const SOCKET_PATH = "/ws/rt_voice_flow";
const UPLOAD_RULE = { path: "/ai/voice_flow", at: undefined };

/** What goes wrong, and what makes it good again. */
const PHONE_FAULTS = {
  "the network is gone": [{ online: false }, { online: true }],
  "another app takes the microphone": [{ microphoneTaken: true }, { microphoneTaken: false }],
  "somebody calls": [{ phoneCall: true }, { phoneCall: false }],
  "the microphone breaks": [{ microphoneBroken: true }, { microphoneBroken: false }],
  "the disk is full": [{ diskSize: 0 }, { diskSize: 2 ** 31 }],
} as const;

const AUTH_REJECTED = {
  code: 4001,
  reason: JSON.stringify({ code: 10401, reason: "Signed out elsewhere" }),
};

/** What the server does to the next one that it hears. */
const SERVER_FAULTS: Record<string, Partial<ResponseRule>> = {
  "cuts the line at a clip": { at: "clip", drop: true },
  "cuts the line at the start": { at: "start_audio", drop: true },
  "cuts the line at the end": { at: "end_audio", drop: true },
  "goes deaf": { at: "clip", delay: 60_000 },
  "breaks down": { at: "result", close: { code: 1011 } },
  "says nothing": { at: "result", silent: true },
  "is slow": { at: "result", delay: 30 },
  "takes no upload": { ...UPLOAD_RULE, status: 500 },
  "refuses the account": { at: "start_audio", close: AUTH_REJECTED },
  "refuses the account late": { at: "clip", close: AUTH_REJECTED },
  "refuses the text": { at: "result", close: AUTH_REJECTED },
  "fails without a word": { silent: true, send: [{ K: "error", V: {} }] },
};

/** Typed on a page that composes, and what stands there then. */
const COMPOSED_TEXTS = { r: "ㄱ", rmf: "글", dkssud: "안녕" };

/** What else people do while they dictate. */
const USER_ACTIONS = {
  "touch the notice": (user: DictatingUser) => user.dismissError(),
  "go to another field": (user: DictatingUser) => user.focusField(1),
  "go to a password field": (user: DictatingUser) => user.focusField(2),
  "go to another app": (user: DictatingUser) => user.focusField(3),
  "look at another app": (user: DictatingUser) => {
    user.focusField(3);
    user.focusField(0);
  },
};

const dictationArbitrary = fc.record({
  typedKeys: fc.option(
    fc.constantFrom(...(Object.keys(COMPOSED_TEXTS) as (keyof typeof COMPOSED_TEXTS)[])),
    {
      freq: 2,
    },
  ),
  /** In milliseconds, until the other app tells of a change. */
  reportDelay: fc.constantFrom(0, 0, 0, 40, 400, 1000),
  /** In milliseconds: how slow the phone is. */
  openDelay: fc.constantFrom(0, 0, 50, 250),
  finishDelay: fc.constantFrom(0, 10, 60, 300),
  speakingMs: fc.nat(5000),
  phoneFault: fc.option(
    fc.record({
      name: fc.constantFrom(...(Object.keys(PHONE_FAULTS) as (keyof typeof PHONE_FAULTS)[])),
      startMs: fc.oneof(fc.nat(400), fc.nat(6000)),
      durationMs: fc.constantFrom(0, 50, 1000, 10_000),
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
  serverFault: fc.option(fc.constantFrom(...Object.keys(SERVER_FAULTS)), { freq: 2 }),
  /** In milliseconds, which the server takes for each recording. */
  responseDelayMs: fc.constantFrom(0, 0, 0, 0, 0, 0, 0, 1000, 24_000),
  /** Somebody touches the notice of a failure, and goes on. */
  shouldDismissError: fc.boolean(),
  isHistoryLocked: fc.nat(9).map((number) => number === 0),
  ending: fc.constantFrom("stop", "stop", "stop", "stop", "cancel", "leave", "cancel and again"),
  secondTapDelayMs: fc.option(fc.nat(290), { freq: 4 }),
  /** In milliseconds, as the storage takes for each step. */
  storageDelayMs: fc.constantFrom(0, 0, 20, 150),
  pause: fc.option(
    fc.record({ startMs: fc.nat(8000), durationMs: fc.constantFrom(100, 600, 3000) }),
  ),
  /** In minutes. */
  clockShift: fc.option(
    fc.record({ startMs: fc.nat(8000), minutes: fc.constantFrom(-300, -1, 1, 20) }),
    {
      freq: 4,
    },
  ),
  userActions: fc.array(
    fc.record({
      startMs: fc.nat(8000),
      action: fc.constantFrom(...(Object.keys(USER_ACTIONS) as (keyof typeof USER_ACTIONS)[])),
    }),
    {
      maxLength: 2,
    },
  ),
});
type DictationPlan = ReturnType<typeof dictationArbitrary.generate>["value"];

/** How long the user waits for the text at most. */
const RESULT_TIMEOUT_MS = 60_000;
/** The same, when the server has said that there will be none. */
const REPORTED_FAILURE_TIMEOUT_MS = 15_000;
/** So much of a recording may lie in no file yet when the disk is full, or the keyboard is killed. */
const MAX_UNWRITTEN_MS = 1100;
const TIME_STEP_MS = 25;
/** So many different ones there are: whoever writes one twice is found out. */
const WORD_COUNT = 20;

const realSetTimeout = setTimeout;

interface RecordingPeriod {
  startTime: number;
  endTime: number;
  audioId: string;
  /** Of what is said into a password field nothing is kept. */
  isPassword: boolean;
}

const MAIL_APP_ID = "com.example.mail";

/** Somebody dictates all day long, and speaks all the time. */
class DictatingUser {
  readonly recordings: RecordingPeriod[] = [];
  readonly getOpenMicrophoneCount: () => number;
  /** What there is to write into, new for each dictation. */
  textFields: FakeTextField[] = [];
  /** How long the phone may take to do what it is asked for. */
  maxDelayMs = 0;
  /** By the name of the dictation: the field for which it was, and every text that has come. */
  readonly #fieldsByAudioId = new Map<string, FakeTextField>();
  readonly #wordsByAudioId = new Map<string, number[]>();
  readonly #recordedAudioIds = new Set<string>();
  /** Refused, cancelled or left, or its notice was taken away. */
  readonly #abandonedAudioIds = new Set<string>();
  /** Since when the keyboard shows a recording that nobody hears. */
  #lastConsistentTime = performance.now();
  #speechStartTime = 0;

  constructor(
    readonly keyboard: VoiceKeyboard,
    readonly server: SlowServer,
  ) {
    const { phone } = keyboard;
    const { changeRecordingCount } = phone;
    phone.changeRecordingCount = (change) => {
      const now = performance.now();
      const { audioId, field } = keyboard.useDictation.getState();
      const isPassword = field?.keyboardType === 7;
      const endTime = Number.POSITIVE_INFINITY;
      if (change === 1) this.recordings.push({ startTime: now, endTime, audioId, isPassword });
      else
        for (const recording of this.recordings)
          recording.endTime = Math.min(recording.endTime, now);
      changeRecordingCount.call(phone, change);
    };
    this.getOpenMicrophoneCount = trackOpenMicrophones(phone);
    keyboard.useDictation.subscribe(({ status, audioId }, previous) => {
      const isNew = status === "starting" && audioId !== previous.audioId;
      if (isNew) this.#fieldsByAudioId.set(audioId, phone.hostField.textField as FakeTextField);
      if (status === "recording") this.#recordedAudioIds.add(audioId);
      if (status === "error" && previous.status === "starting")
        this.#abandonedAudioIds.add(previous.audioId);
    });
    const saveWords = (audioId: string, text: string) => {
      // Of two ways the quicker one counts; the other may take until the next dictation.
      if (this.#fieldsByAudioId.has(audioId) && !this.#wordsByAudioId.has(audioId))
        this.#wordsByAudioId.set(audioId, parseToneWords(text));
    };
    keyboard.voiceRecorderService.addListener("onWebSocketReceiveMessage", (message) => {
      const { refine_completed: result } = message;
      if (result) saveWords(result.audio_id, result.refined_text);
    });
    keyboard.voiceRetryService.addListener("onRetryHistoryChange", (_, change) => {
      if ("refinedText" in change) saveWords(change.audioId, change.refinedText);
    });
  }

  get status() {
    return this.keyboard.getRecorderState().status;
  }

  startSpeaking(): void {
    this.#speechStartTime = performance.now();
    // Nobody waits for its end.
    this.keyboard.phone.microphone.play(createToneSpeech(WORD_COUNT)).catch(() => {});
  }

  /** The words that were spoken as a whole while the recorder ran. */
  getSpokenWords({ startTime, endTime }: Pick<RecordingPeriod, "startTime" | "endTime">): number[] {
    const words: number[] = [];
    for (let word = 0; word < WORD_COUNT; word++) {
      const wordStartTime = this.#speechStartTime + word * WORD_DURATION_MS;
      if (
        wordStartTime >= startTime &&
        wordStartTime + TONE_DURATION_MS <= endTime - 2 * TIME_STEP_MS
      )
        words.push(getToneWord(word));
    }
    return words;
  }

  /** Lets time pass, in which the keyboard must not only seem to listen. */
  async passTime(durationMs: number): Promise<void> {
    const { phone } = this.keyboard;
    for (const endTime = performance.now() + durationMs; performance.now() < endTime; ) {
      await advanceTime(Math.min(TIME_STEP_MS, endTime - performance.now()));
      const isConsistent = phone.isRecording || this.status !== "recording";
      if (isConsistent) this.#lastConsistentTime = performance.now();
      const silentMs = performance.now() - this.#lastConsistentTime;
      expect(silentMs, "only seems to listen").toBeLessThan(this.maxDelayMs);
    }
  }

  /** Until the text is there, or a notice. */
  async waitForResult(timeoutMs = RESULT_TIMEOUT_MS): Promise<void> {
    for (const deadline = performance.now() + timeoutMs; this.status === "processing"; ) {
      expect(performance.now(), "hangs").toBeLessThan(deadline);
      await this.passTime(50);
      await waitForDecoder();
      // Sockets know only the real time.
      await new Promise((resolve) => realSetTimeout(resolve, 2));
    }
  }

  tap(): void {
    if (this.status === "error") this.dismissError();
    this.keyboard.tap();
  }

  /** Anywhere on the keyboard: what it says goes, and nothing else. */
  dismissError(): void {
    if (this.status === "error") this.#markAbandoned();
    this.keyboard.dismissError();
  }

  cancel(): void {
    this.#markAbandoned();
    this.keyboard.cancel();
  }

  async stopRecording(): Promise<void> {
    // What the last tap has begun is shown by then.
    await this.passTime(100);
    while (this.status === "recording") {
      this.tap();
      await this.passTime(100);
    }
  }

  /** On another page, from which they turn to this one. */
  async typeKeys(keys: string): Promise<void> {
    // Nobody finds a key before the keyboard is there.
    await this.passTime(100);
    const { inputMethodEngineService: engine, keyboardInputService: input } = this.keyboard;
    await runTimersUntil(engine.initialize(createKeyboardEntry("ko-KR:dubeolsik")));
    const pendingEdits = [...keys].map((key) =>
      input.typeInFocusedField(() => engine.processChar(key)),
    );
    await runTimersUntil(Promise.all([...pendingEdits, engine.deactivate()]));
    await this.passTime(100);
  }

  openNewFields(): void {
    this.textFields = [
      new FakeTextField(),
      new FakeTextField(),
      new FakeTextField(undefined, 7),
      new FakeTextField(MAIL_APP_ID),
    ];
    this.#fieldsByAudioId.clear();
    this.#wordsByAudioId.clear();
    this.keyboard.phone.show("notes");
    this.focusField(0);
  }

  focusField(index: number): void {
    const { phone } = this.keyboard;
    const field = this.textFields[index] as FakeTextField;
    if (field.appId !== phone.hostField.textField?.appId) this.#markAbandoned();
    phone.focusField(field);
  }

  leaveField(): void {
    this.#markAbandoned();
    this.keyboard.phone.blurField();
  }

  /** What ends before the keyboard knows that it hears leaves nothing. */
  shouldBeSaved({ audioId, isPassword }: RecordingPeriod): boolean {
    return (
      !isPassword && (this.#recordedAudioIds.has(audioId) || !this.#abandonedAudioIds.has(audioId))
    );
  }

  #markAbandoned(): void {
    this.#abandonedAudioIds.add(this.keyboard.useDictation.getState().audioId);
  }

  get writtenWords(): number[] {
    return this.textFields.flatMap(({ text }) => parseToneWords(text));
  }

  /** Every text that has come stands once in the app for which it was spoken. */
  expectTexts(): void {
    const { writtenWords } = this;
    expect(new Set(writtenWords).size, `${writtenWords} was written twice`).toBe(
      writtenWords.length,
    );
    for (const [audioId, words] of this.#wordsByAudioId) {
      const targetField = this.#fieldsByAudioId.get(audioId);
      for (const field of this.textFields) {
        if (!parseToneWords(field.text).some((word) => words.includes(word))) continue;
        expect(field.appId, "the app").toBe(targetField?.appId);
        if (field.keyboardType === 7) expect(field, "the password field").toBe(targetField);
      }
      if (!this.#abandonedAudioIds.has(audioId))
        expect(containsSequence(writtenWords, words), `${words} in ${writtenWords}`).toBe(true);
    }
  }

  /** Where nobody waited for a text any more, the history has it. */
  async expectHistoryRows(): Promise<void> {
    const rows = await runTimersUntil(this.keyboard.voiceHistoryService.repository.getAll());
    const failedAudioIds = rows
      .filter(({ status }) => status === "error")
      .map((row) => row.audio_id);
    expect(failedAudioIds.filter((audioId) => this.#wordsByAudioId.has(audioId ?? ""))).toEqual([]);
  }
}

/** Whether the words stand there, all of them and in their order. */
const containsSequence = (allWords: number[], sequence: number[]) =>
  `,${allWords},`.includes(`,${sequence},`.replace(",,", ","));

const listRecordingFolders = ({ phone }: VoiceKeyboard): string[] => {
  const audioFolder = join(phone.folder, "documents/audio");
  return existsSync(audioFolder)
    ? readdirSync(audioFolder).map((name) => join(audioFolder, name))
    : [];
};

function readRecordedWords(folder: string): number[] {
  const file = join(folder, "record_audio.ogg");
  // A start on a full disk leaves an empty one.
  return statSync(file).size > 0 ? recognizeTones(decodeOpus(file)) : [];
}

async function performDictation(user: DictatingUser, plan: DictationPlan): Promise<void> {
  const { keyboard, server, recordings } = user;
  const { phone, changePhoneSettings } = keyboard;
  const { phoneFault, outage, serverFault, storageDelayMs, pause, clockShift } = plan;
  const existingFolders = new Set(listRecordingFolders(keyboard));
  recordings.length = 0;
  // The last start may have led to the main app.
  user.openNewFields();

  const { openDelay, finishDelay, reportDelay, typedKeys } = plan;
  changePhoneSettings({ openDelay, finishDelay, reportDelay });
  server.responseDelayMs = plan.responseDelayMs;
  phone.getFault = (callName) =>
    /^(Storage|Database)/.test(callName) ? { delayMs: storageDelayMs } : {};
  // A phone that has just got its microphone back opens it twice.
  user.maxDelayMs =
    200 + 2 * (plan.openDelay + plan.finishDelay) + 10 * storageDelayMs + (pause?.durationMs ?? 0);
  if (typedKeys) await user.typeKeys(typedKeys);
  if (serverFault)
    server.control.addRule({ path: SOCKET_PATH, at: "result", ...SERVER_FAULTS[serverFault] });
  setHistoryLocked(phone.folder, plan.isHistoryLocked);
  let isFaultOver = !phoneFault;
  let diskFullAt = Number.POSITIVE_INFINITY;
  if (phoneFault) {
    const [faultySettings, normalSettings] = PHONE_FAULTS[phoneFault.name];
    setTimeout(() => {
      if ("diskSize" in faultySettings) diskFullAt = performance.now();
      changePhoneSettings(faultySettings);
      setTimeout(() => {
        changePhoneSettings(normalSettings);
        isFaultOver = true;
      }, phoneFault.durationMs);
    }, phoneFault.startMs);
  }
  if (outage) setTimeout(() => phone.failFor(outage.lasts, outage.step), outage.at);
  if (pause) setTimeout(() => phone.pauseApps(pause.durationMs), pause.startMs);
  const shiftClock = (minutes: number) => vi.setSystemTime(Date.now() + minutes * 60_000);
  if (clockShift) setTimeout(() => shiftClock(clockShift.minutes), clockShift.startMs);
  for (const { startMs, action } of plan.userActions)
    setTimeout(() => USER_ACTIONS[action](user), startMs);

  user.startSpeaking();
  user.tap();
  if (plan.secondTapDelayMs !== null) {
    await user.passTime(plan.secondTapDelayMs);
    user.tap();
  }
  await user.passTime(plan.speakingMs);
  if (plan.ending === "stop") await user.stopRecording();
  if (plan.ending === "leave") user.leaveField();
  if (plan.ending.startsWith("cancel")) user.cancel();
  if (plan.ending === "cancel and again") {
    await user.passTime(plan.speakingMs % 100);
    user.tap();
    await user.passTime(plan.speakingMs);
    await user.stopRecording();
  }
  // By a wrong clock the server refuses the upload, too.
  const isServerUnreachable =
    clockShift ||
    phoneFault?.name === "the network is gone" ||
    plan.responseDelayMs > REPORTED_FAILURE_TIMEOUT_MS;
  const isFailureReported = serverFault === "fails without a word" && !isServerUnreachable;
  await user.waitForResult(isFailureReported ? REPORTED_FAILURE_TIMEOUT_MS : RESULT_TIMEOUT_MS);

  expectUniqueClips(server);
  if (plan.shouldDismissError) user.dismissError();

  // In a better moment, and where it began, the user asks again for what has failed.
  await user.passTime(8000);
  await user.stopRecording();
  await user.waitForResult();
  while (!isFaultOver) await user.passTime(100);
  server.control.reset();
  server.responseDelayMs = 0;
  if (phone.hostField.textField?.appId === user.textFields[0]?.appId) user.focusField(0);
  await user.passTime(100);
  for (
    let attempts = 0;
    user.status === "error" && keyboard.getRecorderState().audioId;
    attempts++
  ) {
    expect(attempts, "no text, however often it is asked for").toBeLessThan(3);
    keyboard.retry();
    await user.passTime(100);
    await user.waitForResult();
    await user.passTime(100);
  }
  phone.microphone.stopPlaying();
  await user.passTime(3500);

  expect(["idle", "success"]).toContain(user.status);
  expect([phone.isRecording, user.getOpenMicrophoneCount()], "the microphone at rest").toEqual([
    false,
    0,
  ]);
  user.expectTexts();
  await user.expectHistoryRows();
  if (typedKeys) expect(user.textFields[0]?.text).toContain(COMPOSED_TEXTS[typedKeys]);
  if (clockShift) shiftClock(-clockShift.minutes);
  const recordedWords = listRecordingFolders(keyboard)
    .filter((folder) => !existingFolders.has(folder))
    .map(readRecordedWords);
  for (const recording of recordings) {
    const endTime = Math.min(recording.endTime, diskFullAt - MAX_UNWRITTEN_MS);
    const isLongEnough = endTime - recording.startTime > 600;
    const words =
      isLongEnough && user.shouldBeSaved(recording)
        ? user.getSpokenWords({ ...recording, endTime })
        : [];
    const isSaved = [user.writtenWords, ...recordedWords].some((allWords) =>
      containsSequence(allWords, words),
    );
    expect(isSaved, `${words} in ${user.writtenWords} or ${recordedWords.join(" or ")}`).toBe(true);
  }
}

type SlowServer = TalvoranServer & { responseDelayMs: number };

/** By the clock of that day. */
async function startSlowServer(): Promise<SlowServer> {
  const server = Object.assign(await startToneServer(), { responseDelayMs: 0 });
  const { dictation } = server;
  const originalAnswer = dictation.processDictation.bind(dictation);
  vi.spyOn(dictation, "processDictation").mockImplementation(async (request) => {
    if (server.responseDelayMs > 0)
      await new Promise((resolve) => setTimeout(resolve, server.responseDelayMs));
    return originalAnswer(request);
  });
  return server;
}

function expectUniqueClips(server: TalvoranServer): void {
  const clips = server.control.getLog().flatMap(({ message }) => {
    const { type, audio_id, index } = (message ?? {}) as Record<string, unknown>;
    return type === "set_audio_chunk_info" ? [`${audio_id} ${index}`] : [];
  });
  expect(new Set(clips).size, "a clip was sent twice").toBe(clips.length);
}

/** A row that is written then fails, as in a file that another program holds. */
function setHistoryLocked(folder: string, isLocked: boolean): void {
  const database = new Sqlite(join(folder, "documents/talvoranDB.db"));
  database.exec("DROP TRIGGER IF EXISTS locked");
  if (isLocked) {
    database.exec(
      "CREATE TRIGGER locked BEFORE INSERT ON VoiceHistoryTable BEGIN SELECT RAISE(ABORT, 'locked'); END",
    );
  }
  database.close();
}

/** Every recording has a row that can be sent again, and every row its recording. */
async function expectMatchingRecordings(keyboard: VoiceKeyboard): Promise<void> {
  const rows = await runTimersUntil(keyboard.voiceHistoryService.repository.getAll());
  expect(rows.filter(({ status }) => status === null)).toEqual([]);
  const paths = rows.map(({ audio_local_path }) => audio_local_path ?? "").sort();
  const recordings = listRecordingFolders(keyboard).map((folder) =>
    join(folder, "record_audio.ogg"),
  );
  expect(paths).toEqual(recordings.sort());
}

const dayArbitrary = fc.record({
  dictations: fc.array(dictationArbitrary, { minLength: 1, maxLength: 20, size: "max" }),
  killDelayMs: fc.nat(4000),
});

fuzz("no word is lost on the worst of days", { fullRuns: 200, quickRuns: 3 }, async () => {
  const server = await startSlowServer();
  // By the real clock.
  await startLibrime();
  vi.useFakeTimers({ now: Date.now() });
  return fc.asyncProperty(dayArbitrary, async ({ dictations, killDelayMs }) => {
    server.control.reset();
    const keyboard = await openVoiceKeyboard(server);
    const user = new DictatingUser(keyboard, server);
    for (const plan of dictations) await performDictation(user, plan);

    setHistoryLocked(keyboard.phone.folder, false);
    user.recordings.length = 0;
    user.openNewFields();
    user.startSpeaking();
    user.tap();
    await user.passTime(killDelayMs);
    const [interruptedRecording] = user.recordings.slice(-1);
    const words = interruptedRecording
      ? user.getSpokenWords({
          ...interruptedRecording,
          endTime: Math.min(interruptedRecording.endTime, performance.now() - MAX_UNWRITTEN_MS),
        })
      : [];
    keyboard.kill();
    const restartedKeyboard = await openVoiceKeyboard(server, keyboard.phone);
    await advanceTime(1000);
    await runTimersUntil(restartedKeyboard.recoverRecordings());
    await expectMatchingRecordings(restartedKeyboard);
    expect(
      listRecordingFolders(restartedKeyboard).some((folder) =>
        containsSequence(readRecordedWords(folder), words),
      ) || !words[0],
    ).toBe(true);
    restartedKeyboard.kill();
  });
});
