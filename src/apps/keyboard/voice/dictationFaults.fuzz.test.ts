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
  getToneWordIndex,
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

/**
 * Faults of the simulated phone: the settings that cause each fault, and the settings that end it.
 */
const PHONE_FAULTS = {
  "no network": [{ online: false }, { online: true }],
  "microphone used by another app": [{ microphoneTaken: true }, { microphoneTaken: false }],
  "phone call": [{ phoneCall: true }, { phoneCall: false }],
  "broken microphone": [{ microphoneBroken: true }, { microphoneBroken: false }],
  "full disk": [{ diskSize: 0 }, { diskSize: 2 ** 31 }],
} as const;

const AUTH_REJECTED = {
  code: 4001,
  reason: JSON.stringify({ code: 10401, reason: "Signed out elsewhere" }),
};

/**
 * Server faults, as rules for the next response. By default, a rule applies when the server is
 * about to send the transcript.
 */
const SERVER_FAULTS: Record<string, Partial<ResponseRule>> = {
  "closes the connection at a clip": { at: "clip", drop: true },
  "closes the connection at the start": { at: "start_audio", drop: true },
  "closes the connection at the end": { at: "end_audio", drop: true },
  "needs a minute for a clip": { at: "clip", delay: 60_000 },
  "closes the connection with an internal error": { at: "result", close: { code: 1011 } },
  "sends no text": { at: "result", silent: true },
  "sends the text late": { at: "result", delay: 30 },
  "fails to accept the upload": { ...UPLOAD_RULE, status: 500 },
  "rejects the sign-in at the start": { at: "start_audio", close: AUTH_REJECTED },
  "rejects the sign-in at a clip": { at: "clip", close: AUTH_REJECTED },
  "rejects the sign-in instead of sending the text": { at: "result", close: AUTH_REJECTED },
  "reports an error without details": { silent: true, send: [{ K: "error", V: {} }] },
};

/** Keys that the user types on the Korean page before the dictation, and the text that results. */
const COMPOSED_TEXTS = { r: "ㄱ", rmf: "글", dkssud: "안녕" };

/** Other actions of the user during a dictation. */
const USER_ACTIONS = {
  "close the notice": (user: DictatingUser) => user.dismissError(),
  "go to another field": (user: DictatingUser) => user.focusField(1),
  "go to a password field": (user: DictatingUser) => user.focusField(2),
  "go to another app": (user: DictatingUser) => user.focusField(3),
  "open another app briefly": (user: DictatingUser) => {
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
  /** How long the host app takes to report a change, in milliseconds. */
  reportDelay: fc.constantFrom(0, 0, 0, 40, 400, 1000),
  /**
   * How long the phone takes to open the microphone (`openDelay`) and to finish a recording
   * (`finishDelay`), in milliseconds.
   */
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
  /** Native module that fails for some time. Times are in milliseconds. */
  outage: fc.option(
    fc.record({
      step: fc.constantFrom("StorageModule", "FileSystemModule", "DatabaseModule"),
      at: fc.nat(6000),
      lasts: fc.constantFrom(100, 1000),
    }),
    { freq: 3 },
  ),
  serverFault: fc.option(fc.constantFrom(...Object.keys(SERVER_FAULTS)), { freq: 2 }),
  /** How long the server takes to transcribe a recording, in milliseconds. */
  responseDelayMs: fc.constantFrom(0, 0, 0, 0, 0, 0, 0, 1000, 24_000),
  /** Whether the user closes the notice about an error. */
  shouldDismissError: fc.boolean(),
  isHistoryLocked: fc.nat(9).map((number) => number === 0),
  ending: fc.constantFrom("stop", "stop", "stop", "stop", "cancel", "leave", "cancel and again"),
  secondTapDelayMs: fc.option(fc.nat(290), { freq: 4 }),
  /** Duration of each storage and database call in milliseconds. */
  storageDelayMs: fc.constantFrom(0, 0, 20, 150),
  pause: fc.option(
    fc.record({ startMs: fc.nat(8000), durationMs: fc.constantFrom(100, 600, 3000) }),
  ),
  /** Changes the device's clock by this number of minutes. */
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

/** Maximum time in which a dictation must end with a transcript or an error. */
const RESULT_TIMEOUT_MS = 60_000;
/** Maximum time in which the keyboard must display an error reported by the server. */
const REPORTED_FAILURE_TIMEOUT_MS = 15_000;
/**
 * Maximum duration of the audio that may be lost at the end of a recording when the disk is full or
 * the keyboard is killed.
 */
const MAX_UNWRITTEN_MS = 1100;
const TIME_STEP_MS = 25;
/**
 * Number of different words. Each word is spoken only once per dictation, so the test can detect a
 * transcript that was inserted twice.
 */
const WORD_COUNT = 20;

const realSetTimeout = setTimeout;

interface RecordingPeriod {
  startTime: number;
  endTime: number;
  audioId: string;
  /**
   * Whether the user dictates into a password field. Nothing from such a recording may be stored.
   */
  isPassword: boolean;
}

const MAIL_APP_ID = "com.example.mail";

/** Simulated user who dictates repeatedly and never stops speaking. */
class DictatingUser {
  readonly recordings: RecordingPeriod[] = [];
  readonly getOpenMicrophoneCount: () => number;
  /** Text fields that the user can switch between. Each dictation gets new fields. */
  textFields: FakeTextField[] = [];
  /**
   * Maximum time for which the keyboard may display a recording while nothing is being recorded.
   */
  maxDelayMs = 0;
  /** For each audio ID: the field in which the dictation began, and the words of its transcript. */
  readonly #fieldsByAudioId = new Map<string, FakeTextField>();
  readonly #wordsByAudioId = new Map<string, number[]>();
  readonly #recordedAudioIds = new Set<string>();
  /**
   * Dictations whose transcript may be missing: they couldn't start, or the user cancelled them,
   * left the app or closed their error.
   */
  readonly #abandonedAudioIds = new Set<string>();
  /** Last time at which the keyboard displayed the recorder's actual state. */
  #lastConsistentTime = performance.now();
  #speechStartTime = 0;

  constructor(
    readonly keyboard: VoiceKeyboard,
    readonly server: SlowServer,
  ) {
    const { phone, microphoneRecorderService: recorder } = keyboard;
    // The recording of a cancelled dictation may start after the next dictation has begun. So
    // remember which dictation has requested the recording.
    let requestingDictation = keyboard.useDictation.getState();
    const startRecording = recorder.startRecording.bind(recorder);
    recorder.startRecording = (options) => {
      requestingDictation = keyboard.useDictation.getState();
      return startRecording(options);
    };
    const { adjustActiveRecordingCount } = phone;
    phone.adjustActiveRecordingCount = (change) => {
      const now = performance.now();
      const { audioId, field } = requestingDictation;
      const isPassword = field?.keyboardType === 7;
      const endTime = Number.POSITIVE_INFINITY;
      if (change === 1) this.recordings.push({ startTime: now, endTime, audioId, isPassword });
      else
        for (const recording of this.recordings)
          recording.endTime = Math.min(recording.endTime, now);
      adjustActiveRecordingCount.call(phone, change);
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
      // A transcript may arrive twice: over the socket and from an upload, possibly as late as
      // during the next dictation. Only the first one counts.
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
    // Don't await this, because the user does other things while speaking.
    this.keyboard.phone.microphone.playSimulatedInput(createToneSpeech(WORD_COUNT)).catch(() => {});
  }

  /** Returns the words that were spoken from beginning to end while the recorder was running. */
  getSpokenWords({ startTime, endTime }: Pick<RecordingPeriod, "startTime" | "endTime">): number[] {
    const words: number[] = [];
    for (let word = 0; word < WORD_COUNT; word++) {
      const wordStartTime = this.#speechStartTime + word * WORD_DURATION_MS;
      if (
        wordStartTime >= startTime &&
        wordStartTime + TONE_DURATION_MS <= endTime - 2 * TIME_STEP_MS
      )
        words.push(getToneWordIndex(word));
    }
    return words;
  }

  /**
   * Advances the fake clock. Checks that the keyboard doesn't display a recording for `maxDelayMs`
   * or longer while nothing is being recorded.
   */
  async passTime(durationMs: number): Promise<void> {
    const { phone } = this.keyboard;
    for (const endTime = performance.now() + durationMs; performance.now() < endTime; ) {
      await advanceTime(Math.min(TIME_STEP_MS, endTime - performance.now()));
      const isConsistent = phone.isRecording || this.status !== "recording";
      if (isConsistent) this.#lastConsistentTime = performance.now();
      const silentMs = performance.now() - this.#lastConsistentTime;
      expect(
        silentMs,
        "the keyboard displays a recording, but nothing is being recorded",
      ).toBeLessThan(this.maxDelayMs);
    }
  }

  /**
   * Waits while the dictation is being processed. Fails if there is neither a transcript nor an
   * error after `timeoutMs`.
   */
  async waitForResult(timeoutMs = RESULT_TIMEOUT_MS): Promise<void> {
    for (const deadline = performance.now() + timeoutMs; this.status === "processing"; ) {
      expect(performance.now(), "there is no text and no error").toBeLessThan(deadline);
      await this.passTime(50);
      await waitForDecoder();
      // Sockets work in real time and ignore the fake clock.
      await new Promise((resolve) => realSetTimeout(resolve, 2));
    }
  }

  tap(): void {
    if (this.status === "error") this.dismissError();
    this.keyboard.tapVoiceButton();
  }

  /** Closes the notice with a tap on the keyboard. The tap has no other effect. */
  dismissError(): void {
    if (this.status === "error") this.#markAbandoned();
    this.keyboard.dismissError();
  }

  cancel(): void {
    this.#markAbandoned();
    this.keyboard.cancelDictation();
  }

  async stopRecording(): Promise<void> {
    // Wait until the keyboard displays the result of the last tap.
    await this.passTime(100);
    while (this.status === "recording") {
      this.tap();
      await this.passTime(100);
    }
  }

  /** Types on the Korean page, then returns to the voice page. */
  async typeKeys(keys: string): Promise<void> {
    // The user can't type before the keyboard is visible.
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
    this.keyboard.phone.showApp("notes");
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

  /**
   * Whether the recording must be saved. This isn't necessary if the dictation was abandoned before
   * its recording started.
   */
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

  /**
   * Checks that each transcript was inserted exactly once, and only into the app in which it was
   * dictated. The transcript of an abandoned dictation may be missing.
   */
  expectTexts(): void {
    const { writtenWords } = this;
    expect(new Set(writtenWords).size, `a word was inserted twice: ${writtenWords}`).toBe(
      writtenWords.length,
    );
    for (const [audioId, words] of this.#wordsByAudioId) {
      const targetField = this.#fieldsByAudioId.get(audioId);
      for (const field of this.textFields) {
        if (!parseToneWords(field.text).some((word) => words.includes(word))) continue;
        expect(field.appId, "the text is in the wrong app").toBe(targetField?.appId);
        if (field.keyboardType === 7)
          expect(field, "the text is in the wrong password field").toBe(targetField);
      }
      if (!this.#abandonedAudioIds.has(audioId))
        expect(
          containsSequence(writtenWords, words),
          `the words ${words} are missing in ${writtenWords}`,
        ).toBe(true);
    }
  }

  /**
   * Checks that no dictation is marked as failed in the history although its transcript has
   * arrived.
   */
  async expectHistoryRows(): Promise<void> {
    const rows = await runTimersUntil(this.keyboard.voiceHistoryService.repository.getAll());
    const failedAudioIds = rows
      .filter(({ status }) => status === "error")
      .map((row) => row.audio_id);
    expect(failedAudioIds.filter((audioId) => this.#wordsByAudioId.has(audioId ?? ""))).toEqual([]);
  }
}

/** Whether the list contains the sequence without gaps. */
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
  // A recording that starts while the disk is full leaves an empty file.
  return statSync(file).size > 0 ? recognizeTones(decodeOpus(file)) : [];
}

async function performDictation(user: DictatingUser, plan: DictationPlan): Promise<void> {
  const { keyboard, server, recordings } = user;
  const { phone, changePhoneSettings } = keyboard;
  const { phoneFault, outage, serverFault, storageDelayMs, pause, clockShift } = plan;
  const existingFolders = new Set(listRecordingFolders(keyboard));
  recordings.length = 0;
  // Switch back to the notes app, because the previous dictation may have opened the main app.
  user.openNewFields();

  const { openDelay, finishDelay, reportDelay, typedKeys } = plan;
  changePhoneSettings({ openDelay, finishDelay, reportDelay });
  server.responseDelayMs = plan.responseDelayMs;
  phone.getFault = (callName) =>
    /^(Storage|Database)/.test(callName) ? { delayMs: storageDelayMs } : {};
  // Both delays count twice, because the microphone is reopened after an interruption.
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
  if (outage) setTimeout(() => phone.failCallsFor(outage.lasts, outage.step), outage.at);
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
  // If the device's clock is wrong, the server also rejects uploads.
  const isServerUnreachable =
    clockShift ||
    phoneFault?.name === "no network" ||
    plan.responseDelayMs > REPORTED_FAILURE_TIMEOUT_MS;
  const isFailureReported =
    serverFault === "reports an error without details" && !isServerUnreachable;
  await user.waitForResult(isFailureReported ? REPORTED_FAILURE_TIMEOUT_MS : RESULT_TIMEOUT_MS);

  expectUniqueClips(server);
  if (plan.shouldDismissError) user.dismissError();

  // After the faults have ended, the user retries a failed dictation. If the first field is in the
  // current app, the user returns to it before that.
  await user.passTime(8000);
  await user.stopRecording();
  await user.waitForResult();
  while (!isFaultOver) await user.passTime(100);
  server.control.resetToDefaults();
  server.responseDelayMs = 0;
  if (phone.hostField.textField?.appId === user.textFields[0]?.appId) user.focusField(0);
  await user.passTime(100);
  for (
    let attempts = 0;
    user.status === "error" && keyboard.getRecorderState().audioId;
    attempts++
  ) {
    expect(attempts, "there is no text after several retries").toBeLessThan(3);
    keyboard.retryDictation();
    await user.passTime(100);
    await user.waitForResult();
    await user.passTime(100);
  }
  phone.microphone.stopSimulatedInput();
  await user.passTime(3500);

  expect(["idle", "success"]).toContain(user.status);
  expect(
    [phone.isRecording, user.getOpenMicrophoneCount()],
    "the microphone is still in use",
  ).toEqual([false, 0]);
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
    expect(
      isSaved,
      `the words ${words} are neither in a field (${user.writtenWords}) nor in a recording (${recordedWords.join(" or ")})`,
    ).toBe(true);
  }
}

type SlowServer = TalvoranServer & { responseDelayMs: number };

/**
 * Starts a server that waits for `responseDelayMs` on the fake clock before it sends a transcript.
 */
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

/** Makes all attempts to add a history row fail, as if another process had locked the database. */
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

/**
 * Checks that every recording has a history row from which it can be retried, and that every row
 * has a recording.
 */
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

fuzz(
  "inserts or saves every dictated word despite random faults of the device, network and server",
  { fullRuns: 200, quickRuns: 3 },
  async () => {
    const server = await startSlowServer();
    // Load the typing engine before the fake clock starts, because loading takes real time.
    await startLibrime();
    vi.useFakeTimers({ now: Date.now() });
    return fc.asyncProperty(dayArbitrary, async ({ dictations, killDelayMs }) => {
      server.control.resetToDefaults();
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
      keyboard.killKeyboard();
      const restartedKeyboard = await openVoiceKeyboard(server, keyboard.phone);
      await advanceTime(1000);
      await runTimersUntil(restartedKeyboard.recoverRecordings());
      await expectMatchingRecordings(restartedKeyboard);
      expect(
        listRecordingFolders(restartedKeyboard).some((folder) =>
          containsSequence(readRecordedWords(folder), words),
        ) || !words[0],
      ).toBe(true);
      restartedKeyboard.killKeyboard();
    });
  },
);
