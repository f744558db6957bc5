import { readdirSync } from "node:fs";
import { join } from "node:path";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { afterEach, expect, it, onTestFinished, vi } from "vitest";
import type { SettingsChange } from "../../../phone/contract";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { findFilesContaining } from "../../../phone/testing/findFilesContaining";
import { trackOpenMicrophones } from "../../../phone/testing/trackOpenMicrophones";
import type { ResponseRule } from "../../../server/ServerControl";
import { Sqlite } from "../../../server/Sqlite";
import type { AudioRecordingStopResult } from "../../foundation/native/QVAudioRecorderModule";
import type { AuthInfo } from "../../foundation/native/stored/UserInfo";
import { VoiceRecorderErrorTypeEnum } from "../../foundation/native/stored/voiceEnums";
import { openDictation, SOCKET_PATH } from "./testing/openDictation";

const WEBSOCKET_ERROR = VoiceRecorderErrorTypeEnum.WEBSOCKET_ERROR;

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Opens a keyboard that is ready to dictate, and uses fake timers. */
async function openWithFakeTime(settings: SettingsChange = {}) {
  const app = await openDictation(settings);
  vi.useFakeTimers({ now: Date.now() });
  return app;
}

type App = Awaited<ReturnType<typeof openWithFakeTime>>;

/** Records for `durationMs`, then stops the recording. */
async function dictate({ voiceRecorder }: App, durationMs = 1200) {
  await runTimersUntil(voiceRecorder.startRecording());
  const { audioId = "" } = voiceRecorder.state;
  await advanceTime(durationMs);
  const isProcessing = await runTimersUntil(voiceRecorder.stopRecording());
  return { audioId, isProcessing };
}

const realSetImmediate = setImmediate;

/**
 * Advances the fake time until the dictation has been processed. The real `setImmediate` gives Node
 * time for network requests in between.
 */
async function runUntilProcessed({ voiceRecorder }: App): Promise<void> {
  while (voiceRecorder.state.status === "processing") {
    await advanceTime(50);
    await new Promise((resolve) => realSetImmediate(resolve));
  }
}

/**
 * Lists the files of all recordings, except for the "of-…" marker files with the IDs of their
 * owners.
 */
const listRecordingFiles = ({ phone }: App) =>
  readdirSync(join(phone.folder, "documents/audio"), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !entry.name.startsWith("of-"))
    .map(({ name }) => name);

it.each<[string, SettingsChange, boolean, string, string]>([
  ["no user is signed in", {}, false, "auth_error", "Sign in to continue"],
  [
    "the microphone permission is denied",
    { permissions: { microphone: "denied" } },
    true,
    "permission_error",
    "Couldn't access your microphone",
  ],
  ["there is no network", { online: false }, true, "network_error", "No internet connection"],
  [
    "the microphone is broken",
    { microphoneBroken: true },
    true,
    "audio_failed",
    "Audio service start failed (-10001)",
  ],
])(
  "shows an error for 3 seconds instead of recording when %s",
  async (_, settings, isSignedIn, errorType, message) => {
    const app = await openWithFakeTime();
    app.phone.settings.update(settings);
    if (!isSignedIn) await runTimersUntil(app.sharedStorageService.removeItem("userInfo"));
    expect(await runTimersUntil(app.voiceRecorder.startRecording())).toBe(false);
    expect(app.voiceRecorder.state).toMatchObject({
      status: "error",
      errorType,
      errorDetails: { message },
      audioId: "",
    });
    await advanceTime(2900);
    expect(app.voiceRecorder.state.status).toBe("error");
    await advanceTime(100);
    expect(app.voiceRecorder.state.status).toBe("idle");
    expect(app.getSentMessages()).toEqual([]);
  },
);

it("shows an error for longer if the user has asked Android for more time to read", async () => {
  const app = await openWithFakeTime({
    accessibility: { screenReader: true },
    microphoneBroken: true,
  });
  await runTimersUntil(app.voiceRecorder.startRecording());
  await advanceTime(9900);
  expect(app.voiceRecorder.state.status).toBe("error");
  await advanceTime(100);
  expect(app.voiceRecorder.state.status).toBe("idle");
});

/** Runs the next `count` timers and the tasks that they start. */
async function runTimers(count: number): Promise<void> {
  for (let index = 0; index < count; index++) {
    vi.advanceTimersToNextTimer();
    await runTimersUntil(Promise.resolve());
  }
}

it.each(["cancelRecording", "stopRecording", "destroy"] as const)(
  "calling %s() while a recording is starting leaves no orphaned audio files",
  async (method) => {
    const app = await openWithFakeTime();
    const { voiceRecorder } = app;
    for (let timerCount = 0; timerCount < 25; timerCount += 2) {
      const startPromise = voiceRecorder.startRecording();
      expect(await voiceRecorder.startRecording()).toBe(false);
      await runTimers(timerCount);
      const isStillStarting = voiceRecorder.state.status === "starting";
      const endPromise = voiceRecorder[method]();
      if (method === "destroy") voiceRecorder.initialize();
      const nextStart = isStillStarting ? voiceRecorder.startRecording() : undefined;
      await runTimersUntil(Promise.resolve(endPromise));
      expect(await runTimersUntil(startPromise)).toBe(isStillStarting ? false : undefined);
      await runTimersUntil(Promise.resolve(nextStart));
      // `destroy` doesn't end a recording that is already running, unlike the other two methods.
      const isRecording = isStillStarting || method === "destroy";
      expect(voiceRecorder.state.status).toBe(isRecording ? "recording" : "idle");
      await runTimersUntil(voiceRecorder.cancelRecording());
      await runTimersUntil(voiceRecorder.closeMicrophone());
    }
    // Each remaining recording must have a history row.
    await advanceTime(100);
    const options = { page: 1, pageSize: 100 };
    const { data } = await runTimersUntil(app.voiceHistoryService.getPaginationHistories(options));
    expect(readdirSync(join(app.phone.folder, "documents/audio"))).toHaveLength(data.length);
  },
  30_000,
);

const POOR_CONNECTION_MESSAGE = "Poor internet connection";

/** The types of all messages with which the server reports an error. */
const ERROR_TYPES = [
  "error",
  "transcription_error",
  "refine_error",
  "refine_selected_text_error",
  "audio_processing_error",
];

const INTERRUPTION = { display: { title: "Update" }, behavior: { interruptSession: true } };

const TOO_MANY_CONNECTIONS = { code: 4003, reason: '{"code":4003,"reason":"Too many"}' };

type ResponseCase = [
  description: string,
  rules: Partial<ResponseRule>[],
  expectedState: object,
  expectedStatus: string,
];

it.each<ResponseCase>([
  [
    "returns the transcript",
    [{ text: "Hello." }],
    { status: "success", refinedText: "Hello." },
    "transcript",
  ],
  ...ERROR_TYPES.map(
    (K): ResponseCase => [
      `shows the error from a message of the type "${K}"`,
      [{ silent: true, send: [{ K, V: { code: 90201, detail: "Too quiet" } }] }],
      {
        errorType: WEBSOCKET_ERROR,
        errorDetails: { code: 90201, message: "Too quiet", retryable: true },
      },
      "error",
    ],
  ),
  [
    "ignores a result without an audio ID",
    [{ text: "Hello.", send: [{ K: "refine_completed", V: { refined_text: null } }] }],
    { status: "success", refinedText: "Hello." },
    "transcript",
  ],
  [
    "ignores an error that belongs to another recording",
    [{ text: "Hello.", send: [{ K: "error", V: { audio_id: "other", detail: "Broken" } }] }],
    { status: "success", refinedText: "Hello." },
    "transcript",
  ],
  [
    "ignores a notification without visible content",
    [
      {
        text: "Hello.",
        send: [
          { K: "important_notification", V: { android: { behavior: { interruptSession: true } } } },
        ],
      },
    ],
    { status: "success", refinedText: "Hello." },
    "transcript",
  ],
  [
    "cancels the dictation when a notification from the server interrupts it",
    [{ text: "Hello.", send: [{ K: "important_notification", V: { android: INTERRUPTION } }] }],
    { status: "idle", audioId: "" },
    "dismissed",
  ],
  [
    "shows a connection error when the connection is lost",
    [{ drop: true }],
    {
      errorType: WEBSOCKET_ERROR,
      errorDetails: { code: -1, message: POOR_CONNECTION_MESSAGE, retryable: true },
    },
    "error",
  ],
  [
    "shows a general error when the connection is closed with an invalid reason",
    [{ close: { code: 4001, reason: '{"code":4001,"reason":{"en":"No"}}' } }],
    {
      errorType: WEBSOCKET_ERROR,
      errorDetails: { code: 4001, message: "Transcript failed to load" },
    },
    "error",
  ],
  [
    "returns the transcript from the HTTP upload when the user has too many connections",
    [
      { at: "clip", silent: true },
      { close: TOO_MANY_CONNECTIONS },
      { path: "/ai/voice_flow", at: undefined, text: "Uploaded." },
    ],
    { status: "success", refinedText: "Uploaded." },
    "transcript",
  ],
  [
    "returns the transcript from the HTTP upload when nothing arrives over the WebSocket",
    [
      { at: "clip", silent: true },
      { silent: true },
      { path: "/ai/voice_flow", at: undefined, text: "Uploaded." },
    ],
    { status: "success", refinedText: "Uploaded." },
    "transcript",
  ],
  [
    "shows a connection error when no response arrives",
    [{ silent: true }, { path: "/ai/voice_flow", at: undefined, delay: 60_000 }],
    {
      status: "error",
      errorDetails: { code: -1, message: POOR_CONNECTION_MESSAGE, retryable: true },
    },
    "error",
  ],
])("after a recording, %s", async (_, rules, expectedState, expectedStatus) => {
  const app = await openWithFakeTime();
  rules.forEach(app.addResponseRule);
  const { audioId, isProcessing } = await dictate(app);
  expect(isProcessing).toBe(true);
  await runUntilProcessed(app);
  expect(app.voiceRecorder.state).toMatchObject({ audioId, ...expectedState });
  await advanceTime(100);
  expect(await runTimersUntil(app.readHistoryRow(audioId))).toMatchObject({
    status: expectedStatus,
  });
  expect(app.microphoneRecorderService.state.status).toBe("idle");
});

it.each<[string, (app: App) => unknown, string]>([
  ["stopped", ({ voiceRecorder }) => voiceRecorder.stopRecording(), "idle"],
  ["cancelled", ({ voiceRecorder }) => voiceRecorder.cancelRecording(), "idle"],
  [
    "interrupted by a phone call",
    ({ phone }) => phone.settings.update({ phoneCall: true }),
    "error",
  ],
])(
  "deletes a recording that is %s within half a second",
  async (_, endRecording, expectedStatus) => {
    const app = await openWithFakeTime();
    await runTimersUntil(app.voiceRecorder.startRecording());
    const { audioId } = app.voiceRecorder.state;
    await advanceTime(400);
    await runTimersUntil(Promise.resolve(endRecording(app)));
    await advanceTime(100);
    expect(app.voiceRecorder.state.status).toBe(expectedStatus);
    expect(listRecordingFiles(app)).toEqual([]);
    const rows = await runTimersUntil(app.voiceHistoryService.repository.getAll());
    expect(rows.map(({ audio_id }) => audio_id)).not.toContain(audioId);
    expect(app.getSentMessages().map(({ type }) => type)).not.toContain("end_audio");
  },
);

it("shows the server's error message for 3 seconds if the server rejects a new recording", async () => {
  const app = await openWithFakeTime();
  const reason = JSON.stringify({ code: 10401, reason: "Minutes used up" });
  app.addResponseRule({ at: "start_audio", close: { code: 4001, reason } });
  await runTimersUntil(app.voiceRecorder.startRecording());
  while (app.voiceRecorder.state.status === "recording") await advanceTime(1);
  await advanceTime(1000);
  const expectedState = {
    status: "error",
    audioId: "",
    errorDetails: { message: "Minutes used up" },
  };
  expect(app.voiceRecorder.state).toMatchObject(expectedState);
  expect(listRecordingFiles(app)).toEqual([]);
  await advanceTime(2500);
  expect(app.voiceRecorder.state.status).toBe("idle");
});

it.each([
  ["a phone call", -1, { phoneCall: true }, "error", 1],
  ["a phone call while the history is turned off", 0, { phoneCall: true }, undefined, 0],
  ["the user", -1, {}, "dismissed", 1],
])(
  "ends the dictation when the keyboard is hidden by %s",
  async (_, historyDurationSeconds, settingsChange, expectedStatus, expectedFileCount) => {
    const app = await openWithFakeTime();
    await runTimersUntil(app.appSettingService.updateAppSettings({ historyDurationSeconds }));
    await runTimersUntil(app.voiceRecorder.startRecording());
    const { audioId } = app.voiceRecorder.state;
    await advanceTime(2000);
    app.phone.settings.update(settingsChange);
    await advanceTime(50);
    await runTimersUntil(app.voiceRecorder.cancelDictationOnKeyboardHide());
    await advanceTime(100);
    expect(app.voiceRecorder.state).toMatchObject({ status: "idle", audioId: "" });
    const rows = await runTimersUntil(app.voiceHistoryService.repository.getAll());
    expect(rows.find((row) => row.audio_id === audioId)?.status).toBe(expectedStatus);
    expect(listRecordingFiles(app)).toHaveLength(expectedFileCount);
    expect(app.microphoneRecorderService.state.status).toBe("idle");
  },
);

it("shows an error when another app takes the microphone before the recording has started", async () => {
  const app = await openWithFakeTime({ openDelay: 100 });
  const startPromise = app.voiceRecorder.startRecording();
  await advanceTime(80);
  app.phone.settings.update({ microphoneTaken: true });
  app.phone.settings.update({ microphoneTaken: false });
  await runTimersUntil(startPromise);
  await advanceTime(200);
  const message = "microphone is interrupted by other app (-20001)";
  expect(app.voiceRecorder.state).toMatchObject({ status: "error", errorDetails: { message } });
  expect(app.phone.isRecording).toBe(false);
});

it("transcribes the audio recorded so far when the recorder stops unexpectedly", async () => {
  const app = await openWithFakeTime();
  app.addResponseRule({ path: "/ai/voice_flow", at: undefined, text: "Until then." });
  await runTimersUntil(app.voiceRecorder.startRecording());
  await advanceTime(2000);
  // Unsubscribe from the native recorder, so that the app receives no event about the interruption.
  app.microphoneRecorderService.destroy();
  app.phone.settings.update({ microphoneTaken: true });
  await advanceTime(5000);
  await runUntilProcessed(app);
  expect(app.voiceRecorder.state.refinedText).toBe("Until then.");
});

it.each<[string, (app: App) => Promise<unknown>]>([
  ["stopService()", ({ voiceRecorder }) => voiceRecorder.stopService()],
  ["cancelRecording()", ({ voiceRecorder }) => voiceRecorder.cancelRecording()],
])(
  "keeps the microphone open when a new dictation starts before %s has finished",
  async (_, endRecording) => {
    const app = await openWithFakeTime({ finishDelay: 100 });
    await runTimersUntil(app.voiceRecorder.startRecording());
    await advanceTime(1000);
    const endPromise = endRecording(app);
    await runTimersUntil(app.voiceRecorder.startRecording());
    await runTimersUntil(endPromise);
    await advanceTime(500);
    expect(app.voiceRecorder.state.status).toBe("recording");
    expect(app.phone.isRecording).toBe(true);
    const closeCalls = app.phone
      .getLogEntries()
      .filter(({ name }) => name === "QVAudioRecorderModule.stopService");
    expect(closeCalls).toEqual([]);
  },
);

it("uploads the recording when the native recorder doesn't respond to the stop command", async () => {
  const app = await openWithFakeTime();
  app.addResponseRule({ path: "/ai/voice_flow", at: undefined, text: "Until then." });
  await runTimersUntil(app.voiceRecorder.startRecording());
  await advanceTime(4000);
  app.phone.getFault = (callName) => ({
    delayMs: callName === "QVAudioRecorderModule.stopRecording" ? 3_600_000 : 0,
  });
  app.voiceRecorder.stopRecording();
  await runUntilProcessed(app);
  expect(app.voiceRecorder.state.refinedText).toBe("Until then.");
});

it("releases the microphone when a dictation is cancelled and the next one fails to start", async () => {
  const app = await openWithFakeTime({ finishDelay: 100 });
  await runTimersUntil(app.voiceRecorder.startRecording());
  await advanceTime(1000);
  const cancellation = app.voiceRecorder.cancelRecording();
  app.phone.settings.update({ online: false });
  expect(await runTimersUntil(app.voiceRecorder.startRecording())).toBe(false);
  await runTimersUntil(cancellation);
  await advanceTime(200);
  expect(app.microphoneRecorderService.state.status).toBe("idle");
  const callNames = app.phone.getLogEntries().map(({ name }) => name);
  expect(callNames).toContain("QVAudioRecorderModule.stopService");
});

it("releases the microphone when the server interrupts a dictation whose recording hasn't started yet", async () => {
  const app = await openWithFakeTime();
  const getOpenMicrophoneCount = trackOpenMicrophones(app.phone);
  app.beginDictation();
  await runTimersUntil(app.voiceRecorder.openMicrophone());
  expect(getOpenMicrophoneCount()).toBe(1);
  const userInfo = await runTimersUntil(app.sharedStorageService.getItem("userInfo"));
  const notification = { K: "important_notification", V: { android: INTERRUPTION } };
  app.server.sockets.sendMessages(userInfo?.auth?.user_id ?? "", [notification]);
  await vi.waitFor(() => expect(app.voiceRecorder.state.status).toBe("idle"));
  await advanceTime(100);
  expect(getOpenMicrophoneCount()).toBe(0);
});

it("a new recording can be started immediately after a failed attempt", async () => {
  const app = await openWithFakeTime({ finishDelay: 300 });
  app.phone.settings.update({ online: false });
  const failedStart = app.voiceRecorder.startRecording();
  await advanceTime(50);
  expect(app.voiceRecorder.state.status).toBe("error");
  app.phone.settings.update({ online: true });
  await runTimersUntil(app.voiceRecorder.startRecording());
  expect(await runTimersUntil(failedStart)).toBe(false);
  expect(app.voiceRecorder.state.status).toBe("recording");
  expect(app.phone.isRecording).toBe(true);
});

it("uploads the recording after a lost connection, even if the history row can't be saved", async () => {
  const app = await openWithFakeTime();
  const database = new Sqlite(join(app.phone.folder, "documents/talvoranDB.db"));
  database.exec(
    "CREATE TRIGGER full BEFORE INSERT ON VoiceHistoryTable BEGIN SELECT RAISE(ABORT, 'full'); END",
  );
  database.close();
  app.addResponseRule({ at: "clip", drop: true });
  app.addResponseRule({ path: "/ai/voice_flow", at: undefined, text: "Here it is." });
  await dictate(app, 4500);
  await runUntilProcessed(app);
  expect(app.voiceRecorder.state.refinedText).toBe("Here it is.");
  await advanceTime(100);
  // The recording must be kept, because `recoverRecordings` needs it to create the missing history
  // row later.
  expect(listRecordingFiles(app)).toEqual(["record_audio.ogg"]);
});

it("returns the transcript even if the native recorder is briefly unavailable when the recording stops", async () => {
  const app = await openWithFakeTime();
  await runTimersUntil(app.voiceRecorder.startRecording());
  await advanceTime(1200);
  app.phone.failCallsFor(1000, "QVAudioRecorderModule");
  app.addResponseRule({ text: "All of it." });
  app.addResponseRule({ path: "/ai/voice_flow", at: undefined, text: "All of it." });
  await runTimersUntil(app.voiceRecorder.stopRecording());
  await runUntilProcessed(app);
  expect(app.voiceRecorder.state).toMatchObject({ status: "success", refinedText: "All of it." });
  await advanceTime(3000);
  expect(app.phone.isRecording).toBe(false);
});

it("uploads a recording with its duration, even if the duration isn't saved in the history yet", async () => {
  const app = await openWithFakeTime();
  vi.spyOn(app.voiceHistoryService, "updateHistoryByAudioId").mockReturnValue(
    new Promise(() => {}),
  );
  app.addResponseRule({ at: "clip", silent: true });
  app.addResponseRule({ silent: true });
  app.addResponseRule({ path: "/ai/voice_flow", at: undefined, text: "Here it is." });
  await dictate(app);
  await runUntilProcessed(app);
  const { body } = app.server.control.getLog().find(({ path }) => path === "/ai/voice_flow") ?? {};
  const { audio_metadata } = body as { audio_metadata: string };
  expect(JSON.parse(audio_metadata).audio_duration).toBeGreaterThan(1);
});

it("ignores a transcript that arrives after the user has cancelled the dictation", async () => {
  const app = await openWithFakeTime();
  app.addResponseRule({ text: "Too late.", delay: 500 });
  const { audioId } = await dictate(app);
  await runTimersUntil(app.voiceRecorder.cancelRecording());
  await advanceTime(2000);
  expect(app.voiceRecorder.state).toMatchObject({ status: "idle", refinedText: "" });
  const row = await runTimersUntil(app.readHistoryRow(audioId));
  expect(row?.status).toBe("dismissed");
  expect(row?.duration).toBeGreaterThan(1);
});

it.each<[string, (app: App) => Promise<unknown>]>([
  ["was cancelled", ({ voiceRecorder }) => voiceRecorder.cancelRecording()],
  [
    "was cancelled while it was being stopped",
    ({ voiceRecorder }) =>
      Promise.all([voiceRecorder.stopRecording(), voiceRecorder.cancelRecording()]),
  ],
  [
    "was rejected by the server",
    async ({ voiceRecorder }) =>
      voiceRecorder.handleRefineError(voiceRecorder.state.audioId ?? "", WEBSOCKET_ERROR, 1, "No"),
  ],
])(
  "saves the duration and exactly one audio file of a recording that %s",
  async (_, endRecording) => {
    const app = await openWithFakeTime();
    await runTimersUntil(app.voiceRecorder.startRecording());
    const { audioId } = app.voiceRecorder.state;
    await advanceTime(4500);
    await runTimersUntil(endRecording(app));
    await advanceTime(100);
    expect((await runTimersUntil(app.readHistoryRow(audioId)))?.duration).toBeGreaterThan(3);
    expect(listRecordingFiles(app)).toEqual(["record_audio.ogg"]);
    expect(app.microphoneRecorderService.state.status).toBe("idle");
  },
);

it.each<[string, (app: App) => unknown]>([
  ["the error is still displayed", () => {}],
  [
    "the user has dismissed the error",
    ({ voiceRecorder, dispatchDictation }) =>
      dispatchDictation("reset", voiceRecorder.state.audioId),
  ],
  [
    "the next dictation has started",
    ({ voiceRecorder }) => runTimersUntil(voiceRecorder.startRecording()),
  ],
])(
  "updates the history when a transcript arrives after an error, even if %s",
  async (_, changeDictation) => {
    const app = await openWithFakeTime();
    const { audioId } = await dictate(app);
    const { voiceRecorder } = app;
    voiceRecorder.handleRefineError(audioId, WEBSOCKET_ERROR, 1, "No");
    await changeDictation(app);
    voiceRecorder.handleRefineSuccess(audioId, "All the same.");
    voiceRecorder.handleRefineError(audioId, WEBSOCKET_ERROR, 2, "Gone");
    await advanceTime(100);
    const expectedRow = { status: "transcript", text: "All the same." };
    expect(await runTimersUntil(app.readHistoryRow(audioId))).toMatchObject(expectedRow);
  },
);

it("receives the transcript when the user retries a failed dictation", async () => {
  const app = await openWithFakeTime();
  app.addResponseRule({ drop: true });
  const { audioId } = await dictate(app);
  await runUntilProcessed(app);
  expect(app.voiceRecorder.state.errorType).toBe(WEBSOCKET_ERROR);
  app.addResponseRule({ path: "/ai/voice_flow", at: undefined, text: "Here it is." });
  await runTimersUntil(app.voiceRecorder.retryProcessing());
  await advanceTime(1);
  await vi.waitFor(() => expect(app.voiceRecorder.state.status).toBe("success"), 5000);
  expect(app.voiceRecorder.state).toMatchObject({ audioId, refinedText: "Here it is." });
});

it.each([
  ["on", -1, { status: "transcript", text: "All the same." }, 1],
  ["off", 0, { text: "All the same." }, 0],
])(
  "Retry doesn't upload a recording again if its transcript arrived after the error (history turned %s)",
  async (_, historyDurationSeconds, expectedRow, expectedFileCount) => {
    const app = await openWithFakeTime();
    await runTimersUntil(app.appSettingService.updateAppSettings({ historyDurationSeconds }));
    const { audioId } = await dictate(app);
    app.voiceRecorder.handleRefineError(audioId, WEBSOCKET_ERROR, 1, "No");
    app.voiceRecorder.handleRefineSuccess(audioId, "All the same.");
    app.voiceRecorder.handleRefineSuccess(audioId, "By another way.");
    await advanceTime(100);
    expect(listRecordingFiles(app)).toHaveLength(expectedFileCount);
    await runTimersUntil(app.voiceRecorder.retryProcessing());
    expect(app.voiceRecorder.state).toMatchObject({
      status: "success",
      refinedText: "All the same.",
    });
    await advanceTime(100);
    expect(await runTimersUntil(app.readHistoryRow(audioId))).toMatchObject(expectedRow);
    expect(app.getUploadCount()).toBe(0);
  },
);

it.each<[string, Partial<ResponseRule>, string]>([
  ["waits for the current upload and returns its transcript", { text: "First." }, "First."],
  ["uploads the recording again if the current upload fails", { status: 500 }, "Second."],
])("tapping Retry during an upload %s", async (_, firstResponse, expectedText) => {
  const app = await openWithFakeTime();
  const uploadRule = { path: "/ai/voice_flow", at: undefined };
  app.addResponseRule({ at: "clip", silent: true });
  app.addResponseRule({ silent: true });
  app.addResponseRule({ ...uploadRule, delay: 500, ...firstResponse });
  app.addResponseRule({ ...uploadRule, text: "Second." });
  const { audioId } = await dictate(app);
  await advanceTime(3100);
  app.voiceRecorder.handleRefineError(audioId, WEBSOCKET_ERROR, 1, "No");
  await runTimersUntil(app.voiceRecorder.retryProcessing());
  await vi.waitFor(() => expect(app.voiceRecorder.state.status).toBe("success"), 3000);
  expect(app.voiceRecorder.state.refinedText).toBe(expectedText);
});

it("shows an error and keeps the Retry button if reading the history fails", async () => {
  const app = await openWithFakeTime();
  const { audioId } = await dictate(app);
  app.voiceRecorder.handleRefineError(audioId, WEBSOCKET_ERROR, 1, "No");
  vi.spyOn(app.voiceHistoryService, "getHistoryByAudioId").mockRejectedValue(new Error("Locked"));
  await runTimersUntil(app.voiceRecorder.retryProcessing());
  await advanceTime(100);
  expect(app.voiceRecorder.state).toMatchObject({
    status: "error",
    errorDetails: { retryable: true },
  });
});

it("transcribes the audio that was recorded before another app took the microphone", async () => {
  const app = await openWithFakeTime();
  app.addResponseRule({ text: "Until then." });
  await runTimersUntil(app.voiceRecorder.startRecording());
  await advanceTime(1500);
  app.phone.settings.update({ microphoneTaken: true });
  await vi.waitFor(() => expect(app.voiceRecorder.state.status).toBe("success"), 5000);
  expect(app.voiceRecorder.state.refinedText).toBe("Until then.");
});

it.each([500, 2500])(
  "keeps an interrupted recording even if its files can't be read for %d ms",
  async (time) => {
    const app = await openWithFakeTime();
    await runTimersUntil(app.voiceRecorder.startRecording());
    await advanceTime(1500);
    app.phone.failCallsFor(time, "FileSystemModule");
    app.phone.settings.update({ microphoneTaken: true });
    await advanceTime(100);
    await runUntilProcessed(app);
    await advanceTime(5000);
    expect(listRecordingFiles(app)).toContain("record_audio.ogg");
    const rows = await runTimersUntil(app.voiceHistoryService.repository.getAll());
    expect(rows).toHaveLength(1);
  },
);

it("accepts durations with a unit (such as 1.5s) from the native recorder", async () => {
  const app = await openWithFakeTime();
  app.addResponseRule({ text: "Until then." });
  await runTimersUntil(app.voiceRecorder.startRecording());
  await advanceTime(1500);
  const { data } = await runTimersUntil(app.microphoneRecorderService.stopRecording());
  const stopResult = { ...data, audio_time: `${data.audio_time}s` } as AudioRecordingStopResult;
  const params = { code: -20003, event: "device_lost", status: "idle", data: stopResult };
  app.phone.emit("keyboard", "audio_exception", { params });
  await advanceTime(100);
  await vi.waitFor(() => expect(app.voiceRecorder.state.refinedText).toBe("Until then."), 5000);
});

it("stops the recording and shows an error if the audio is silent", async () => {
  const app = await openWithFakeTime();
  await runTimersUntil(app.voiceRecorder.startRecording());
  const { audioId } = app.voiceRecorder.state;
  await runTimersUntil(app.microphoneRecorderService.startSilentDetection());
  await advanceTime(11_000);
  expect(app.voiceRecorder.state).toMatchObject({
    status: "error",
    errorDetails: { message: "Audio was silent" },
  });
  await advanceTime(3000);
  expect(app.voiceRecorder.state.status).toBe("idle");
  expect(await runTimersUntil(app.readHistoryRow(audioId))).toMatchObject({ status: null });
  expect(app.microphoneRecorderService.state.status).toBe("idle");
});

it("stops and transcribes a recording when it reaches the 9-minute limit", async () => {
  const app = await openWithFakeTime();
  app.addResponseRule({ text: "All of it." });
  const reportedStates: unknown[] = [];
  app.useDictation.subscribe(({ status, shouldShowWarning, errorDetails }) => {
    const state = errorDetails?.message ?? (shouldShowWarning ? "warning" : status);
    if (reportedStates.at(-1) !== state) reportedStates.push(state);
  });
  await runTimersUntil(app.voiceRecorder.startRecording());
  await advanceTime(9 * 60_000);
  await vi.waitFor(() => expect(app.voiceRecorder.state.status).toBe("success"), 20_000);
  const endMessage = "Transcription session ended";
  expect(reportedStates).toEqual(["starting", "recording", "warning", endMessage, "success"]);
}, 180_000);

it("frees the memory of audio clips after sending them", async () => {
  const app = await openWithFakeTime();
  const socket = app.voiceRecorder.webSocketService;
  const clipRefs: WeakRef<Uint8Array>[] = [];
  const sendAudioChunk = socket.sendAudioChunk.bind(socket);
  socket.sendAudioChunk = (audioId, bytes, options) => {
    clipRefs.push(new WeakRef(bytes));
    sendAudioChunk(audioId, bytes, options);
  };
  await runTimersUntil(app.voiceRecorder.startRecording());
  await advanceTime(31_000);
  setFlagsFromString("--expose-gc");
  const collectGarbage = runInNewContext("gc");
  await new Promise((resolve) => realSetImmediate(resolve));
  collectGarbage();
  expect(clipRefs.length).toBeGreaterThan(5);
  expect(clipRefs.filter((clip) => clip.deref())).toEqual([]);
});

it("uploads the recording over HTTP when the WebSocket connection can't be opened", async () => {
  const app = await openWithFakeTime();
  const { webSocketService: socket } = app.voiceRecorder;
  app.server.sockets.closeAllConnections();
  await vi.waitFor(() => expect(socket.isConnected()).toBe(false));
  let dropConnection: (() => void) | undefined;
  vi.spyOn(app.server.sockets, "handleUpgrade").mockImplementationOnce((_request, connection) => {
    dropConnection = () => connection.destroy();
  });
  app.addResponseRule({ path: "/ai/voice_flow", at: undefined, text: "Uploaded." });
  await dictate(app);
  await vi.waitFor(() => expect(dropConnection).toBeDefined());
  dropConnection?.();
  await runUntilProcessed(app);
  expect(app.voiceRecorder.state.refinedText).toBe("Uploaded.");
});

it("continues the recording when the server closes the WebSocket due to too many connections", async () => {
  const app = await openWithFakeTime();
  const { voiceRecorder } = app;
  app.addResponseRule({ at: "start_audio", close: TOO_MANY_CONNECTIONS });
  app.addResponseRule({ path: "/ai/voice_flow", at: undefined, text: "All of it." });
  await runTimersUntil(voiceRecorder.startRecording());
  await vi.waitFor(() => expect(voiceRecorder.webSocketService.isConnected()).toBe(false));
  await advanceTime(2000);
  expect(voiceRecorder.state.status).toBe("recording");
  await runTimersUntil(voiceRecorder.stopRecording());
  await runUntilProcessed(app);
  expect(voiceRecorder.state.refinedText).toBe("All of it.");
});

it("receives the transcript over a slow WebSocket connection even if the parallel HTTP upload fails", async () => {
  const app = await openWithFakeTime();
  app.addResponseRule({ at: "clip", silent: true, times: 0 });
  app.addResponseRule({ text: "By the socket.", delay: 500 });
  app.addResponseRule({ path: "/ai/voice_flow", at: undefined, status: 503 });
  await dictate(app, 16_000);
  expect((await app.waitForOutcome()).refinedText).toBe("By the socket.");
  expect(app.getUploadCount()).toBe(1);
});

it("reconnects the WebSocket when the network is available again", async () => {
  const { phone, voiceRecorder } = await openWithFakeTime();
  const { webSocketService: socket } = voiceRecorder;
  phone.settings.update({ online: false });
  await vi.waitFor(() => expect(socket.isConnected()).toBe(false));
  phone.settings.update({ online: true });
  await vi.waitFor(() => expect(socket.isConnected()).toBe(true));
});

it("uploads the recording after a network loss, even if the WebSocket emits no close event", async () => {
  const app = await openWithFakeTime();
  const { webSocketService: socket } = app.voiceRecorder;
  await runTimersUntil(app.voiceRecorder.startRecording());
  await vi.waitFor(() => expect(app.getSentMessages()).toHaveLength(2));
  vi.spyOn(app.WebSocket.prototype, "close").mockImplementation(() => {});
  for (const isConnected of [false, true]) {
    app.phone.emit("keyboard", "reachabilityDidChange", { isConnected });
  }
  await vi.waitFor(() => expect(socket.isConnected()).toBe(true));
  app.addResponseRule({ path: "/ai/voice_flow", at: undefined, text: "All of it." });
  await advanceTime(1000);
  await runTimersUntil(app.voiceRecorder.stopRecording());
  await runUntilProcessed(app);
  expect(app.voiceRecorder.state.refinedText).toBe("All of it.");
  expect(app.getSentMessages().map(({ type }) => type)).not.toContain("end_audio");
});

const stallConnection = (app: App) => app.addResponseRule({ at: "open", delay: 60_000 });

it.each<[string, (app: App) => unknown, Partial<ResponseRule>]>([
  ["the connection stalled but the upload succeeded", stallConnection, { text: "Uploaded." }],
  ["the connection stalled and the upload failed", stallConnection, { status: 500 }],
  [
    "the connection never opened",
    ({ server }) =>
      vi.spyOn(server.sockets, "handleUpgrade").mockImplementationOnce((_request, connection) => {
        onTestFinished(() => void connection.destroy());
      }),
    { text: "Uploaded." },
  ],
])(
  "reconnects the WebSocket for the next dictation if %s",
  async (_, breakConnection, uploadResponse) => {
    const app = await openWithFakeTime();
    const { webSocketService: socket } = app.voiceRecorder;
    breakConnection(app);
    app.phone.settings.update({ online: false });
    await vi.waitFor(() => expect(socket.isConnected()).toBe(false));
    app.phone.settings.update({ online: true });
    app.addResponseRule({ path: "/ai/voice_flow", at: undefined, ...uploadResponse });
    await dictate(app);
    await runUntilProcessed(app);
    expect(app.voiceRecorder.state.refinedText).toBe(uploadResponse.text ?? "");
    app.addResponseRule({ text: "By the new line." });
    await dictate(app);
    await runUntilProcessed(app);
    expect(app.voiceRecorder.state.refinedText).toBe("By the new line.");
    expect(app.getUploadCount()).toBe(1);
  },
);

it("reconnects the WebSocket with the new credentials when another user signs in", async () => {
  const app = await openWithFakeTime();
  const { webSocketService } = app.voiceRecorder;
  const otherAuth = app.server.signIn({ email: "other@example.com" });
  webSocketService.updateUserToken({ userId: otherAuth.user_id, token: otherAuth.refresh_token });
  await vi.waitFor(() => expect(webSocketService.isConnected()).toBe(true));
  const connections = app.server.control.getLog().filter(({ path }) => path === SOCKET_PATH);
  expect(connections.at(-1)?.user_id).toBe(otherAuth.user_id);
});

it.each<[string, Partial<ResponseRule>, number?, boolean?]>([
  ["after the transcript has arrived", { text: "Open sesame." }],
  ["after the transcript has arrived, with the history turned off", { text: "Open sesame." }, 0],
  ["after the dictation has failed", { drop: true }],
  [
    "even if the app couldn't store that the text field is a password field",
    { text: "Open sesame." },
    -1,
    false,
  ],
])(
  "deletes all traces of a dictated password %s",
  async (_, rule, historyDurationSeconds = -1, isStored = true) => {
    const app = await openWithFakeTime();
    await runTimersUntil(app.appSettingService.updateAppSettings({ historyDurationSeconds }));
    const field = { keyboardType: 7 };
    if (isStored) await runTimersUntil(app.storeKeyboardInputContext(field));
    else app.dispatchDictation("fieldIdentified", app.beginDictation() ?? "", { field });
    // Use a staff account, because the app then also writes a debug log. This log must not contain
    // the password, either.
    const info = await runTimersUntil(app.sharedStorageService.getItem("userInfo"));
    const auth = info?.auth as AuthInfo;
    const staffInfo = { ...info, email: "ada@morvex.local", created_at: "2026-01-01T00:00:00Z" };
    await runTimersUntil(app.sharedStorageService.setItem("userInfo", staffInfo));
    app.addResponseRule(rule);
    const { audioId: audio_id } = await dictate(app);
    expect(await runTimersUntil(app.voiceHistoryService.repository.getAll())).toEqual([]);
    await runUntilProcessed(app);
    expect(app.voiceRecorder.state.refinedText).toBe(rule.text ?? "");
    await advanceTime(100);
    // Check that the recording is kept after a failure, because "Retry" needs it.
    expect(listRecordingFiles(app).includes("record_audio.ogg")).toBe(!rule.text);
    await runTimersUntil(app.voiceRecorder.cancelDictationOnKeyboardHide());
    // Open the keyboard again and let the server send the transcript a second time.
    app.voiceRecorder.initialize();
    const onMessage = vi.fn();
    app.voiceRecorder.addListener("onWebSocketReceiveMessage", onMessage);
    const lateMessage = { K: "refine_completed", V: { audio_id, refined_text: "Open sesame." } };
    await vi.waitFor(() => {
      app.server.sockets.sendMessages(auth.user_id ?? "", [lateMessage]);
      expect(onMessage).toHaveBeenCalled();
    }, 3000);
    await advanceTime(100);
    expect(listRecordingFiles(app)).toEqual([]);
    expect(findFilesContaining(app.phone.folder, "Open sesame")).toEqual([]);
  },
);
