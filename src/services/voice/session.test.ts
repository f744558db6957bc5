import { readdirSync } from "node:fs";
import { join } from "node:path";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { afterEach, expect, it, onTestFinished, vi } from "vitest";
import type { SettingsChange } from "../../../phone/contract";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { filesWith } from "../../../phone/testing/filesWith";
import type { Rule } from "../../../server/Control";
import { Sqlite } from "../../../server/Sqlite";
import type { AudioRecordingStopResult } from "../../foundation/native/QVAudioRecorderModule";
import type { AuthInfo } from "../../foundation/native/stored/UserInfo";
import { VoiceRecorderErrorTypeEnum } from "../../foundation/native/stored/voiceEnums";
import { openDictation, SOCKET } from "./testing/openDictation";

const FAILED = VoiceRecorderErrorTypeEnum.WEBSOCKET_ERROR;

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** A keyboard ready to dictate, whose clock the test advances. */
async function open(settings: SettingsChange = {}) {
  const app = await openDictation(settings);
  vi.useFakeTimers({ now: Date.now() });
  return app;
}

type App = Awaited<ReturnType<typeof open>>;

/** Speaks for so many milliseconds and stops. */
async function dictate({ session }: App, length = 1200) {
  await runTimersUntil(session.startRecording());
  const { audioId = "" } = session.state;
  await advanceTime(length);
  const goesOn = await runTimersUntil(session.stopRecording());
  return { audioId, goesOn };
}

const nextTurn = setImmediate;

/** Lets time pass quickly until the dictation has its outcome, with turns for the network. */
async function processed({ session }: App): Promise<void> {
  while (session.state.status === "processing") {
    await advanceTime(50);
    await new Promise((resolve) => nextTurn(resolve));
  }
}

/** Of every recording there is, without the marks that say whose it is. */
const filesOf = ({ phone }: App) =>
  readdirSync(join(phone.folder, "documents/audio"), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !entry.name.startsWith("of-"))
    .map(({ name }) => name);

it.each<[string, SettingsChange, boolean, string, string]>([
  ["nobody is signed in", {}, false, "auth_error", "Sign in to continue"],
  [
    "the microphone is refused",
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
])("says so and rests again when %s", async (_, settings, isSignedIn, errorType, message) => {
  const app = await open();
  app.phone.settings.change(settings);
  if (!isSignedIn) await runTimersUntil(app.sharedStorageService.removeItem("userInfo"));
  expect(await runTimersUntil(app.session.startRecording())).toBe(false);
  expect(app.session.state).toMatchObject({
    status: "error",
    errorType,
    errorDetails: { message },
    audioId: "",
  });
  await advanceTime(3000);
  expect(app.session.state.status).toBe("idle");
  expect(app.sent()).toEqual([]);
});

/** Lets the work under way take so many steps. */
async function steps(count: number): Promise<void> {
  for (let step = 0; step < count; step++) {
    vi.advanceTimersToNextTimer();
    await runTimersUntil(Promise.resolve());
  }
}

it.each(["cancelRecording", "stopRecording", "destroy"] as const)(
  "a start that %s overtakes at any step leaves nothing behind, and the next one works",
  async (end) => {
    const app = await open();
    const { session } = app;
    for (let count = 0; count < 25; count += 2) {
      const started = session.startRecording();
      expect(await session.startRecording()).toBe(false);
      await steps(count);
      const isOvertaken = session.state.status === "starting";
      const ended = session[end]();
      if (end === "destroy") session.initialize();
      const next = isOvertaken ? session.startRecording() : undefined;
      await runTimersUntil(Promise.resolve(ended));
      expect(await runTimersUntil(started)).toBe(isOvertaken ? false : undefined);
      await runTimersUntil(Promise.resolve(next));
      // What runs already is ended by a cancel, not by the end of the service.
      const isRecording = isOvertaken || end === "destroy";
      expect(session.state.status).toBe(isRecording ? "recording" : "idle");
      await runTimersUntil(session.cancelRecording());
      await runTimersUntil(session.closeMicrophone());
    }
    // Every recording that is left has its row in the history.
    await advanceTime(100);
    const options = { page: 1, pageSize: 100 };
    const { data } = await runTimersUntil(app.voiceHistoryService.getPaginationHistories(options));
    expect(readdirSync(join(app.phone.folder, "documents/audio"))).toHaveLength(data.length);
  },
  30_000,
);

const poor = "Poor internet connection";

/** Whatever part of the server has failed. */
const ERRORS = [
  "error",
  "transcription_error",
  "refine_error",
  "refine_selected_text_error",
  "audio_processing_error",
];

const INTERRUPTION = { display: { title: "Update" }, behavior: { interruptSession: true } };

type Answer = [by: string, rules: Partial<Rule>[], outcome: object, row: string];

it.each<Answer>([
  ["the text", [{ text: "Hello." }], { status: "success", refinedText: "Hello." }, "transcript"],
  ...ERRORS.map(
    (K): Answer => [
      `"${K}"`,
      [{ silent: true, send: [{ K, V: { code: 90201, detail: "Too quiet" } }] }],
      { errorType: FAILED, errorDetails: { code: 90201, message: "Too quiet", retryable: true } },
      "error",
    ],
  ),
  [
    "a result that is nobody's first",
    [{ text: "Hello.", send: [{ K: "refine_completed", V: { refined_text: null } }] }],
    { status: "success", refinedText: "Hello." },
    "transcript",
  ],
  [
    "an error of another recording first",
    [{ text: "Hello.", send: [{ K: "error", V: { audio_id: "other", detail: "Broken" } }] }],
    { status: "success", refinedText: "Hello." },
    "transcript",
  ],
  [
    "a notification with nothing to show",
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
    "a notification that ends it",
    [{ text: "Hello.", send: [{ K: "important_notification", V: { android: INTERRUPTION } }] }],
    { status: "idle", audioId: "" },
    "dismissed",
  ],
  [
    "a cut connection",
    [{ drop: true }],
    { errorType: FAILED, errorDetails: { code: -1, message: poor, retryable: true } },
    "error",
  ],
  [
    "a close whose reason is no text",
    [{ close: { code: 4001, reason: '{"code":4001,"reason":{"en":"No"}}' } }],
    { errorType: FAILED, errorDetails: { code: 4001, message: "Transcript failed to load" } },
    "error",
  ],
  [
    "nothing on the socket, and the upload is quicker",
    [
      { at: "clip", silent: true },
      { silent: true },
      { path: "/ai/voice_flow", at: undefined, text: "Uploaded." },
    ],
    { status: "success", refinedText: "Uploaded." },
    "transcript",
  ],
  [
    "nothing at all",
    [{ silent: true }, { path: "/ai/voice_flow", at: undefined, delay: 60_000 }],
    { status: "error", errorDetails: { code: -1, message: poor, retryable: true } },
    "error",
  ],
])("a recording is answered by %s", async (_, rules, outcome, status) => {
  const app = await open();
  rules.forEach(app.answer);
  const { audioId, goesOn } = await dictate(app);
  expect(goesOn).toBe(true);
  await processed(app);
  expect(app.session.state).toMatchObject({ audioId, ...outcome });
  await advanceTime(100);
  expect(await runTimersUntil(app.row(audioId))).toMatchObject({ status });
  expect(app.microphoneRecorderService.state.status).toBe("idle");
});

it.each<[string, (app: App) => unknown, string]>([
  ["stopped", ({ session }) => session.stopRecording(), "idle"],
  ["cancelled", ({ session }) => session.cancelRecording(), "idle"],
  ["interrupted", ({ phone }) => phone.settings.change({ phoneCall: true }), "error"],
])("forgets a recording that is %s within half a second", async (_, end, status) => {
  const app = await open();
  await runTimersUntil(app.session.startRecording());
  const { audioId } = app.session.state;
  await advanceTime(400);
  await runTimersUntil(Promise.resolve(end(app)));
  await advanceTime(100);
  expect(app.session.state.status).toBe(status);
  expect(filesOf(app)).toEqual([]);
  const rows = await runTimersUntil(app.voiceHistoryService.repository.getAll());
  expect(rows.map(({ audio_id }) => audio_id)).not.toContain(audioId);
  expect(app.sent().map(({ type }) => type)).not.toContain("end_audio");
});

it("says for its time why the server refuses whoever has hardly begun to speak", async () => {
  const app = await open();
  const reason = JSON.stringify({ code: 10401, reason: "Minutes used up" });
  app.answer({ at: "start_audio", close: { code: 4001, reason } });
  await runTimersUntil(app.session.startRecording());
  while (app.session.state.status === "recording") await advanceTime(1);
  await advanceTime(1000);
  const told = { status: "error", audioId: "", errorDetails: { message: "Minutes used up" } };
  expect(app.session.state).toMatchObject(told);
  expect(filesOf(app)).toEqual([]);
  await advanceTime(2500);
  expect(app.session.state.status).toBe("idle");
});

it.each([
  ["a call", -1, { phoneCall: true }, "error", 1],
  ["a call where no history is kept", 0, { phoneCall: true }, undefined, 0],
  ["its own person", -1, {}, "dismissed", 1],
])("ends a dictation whose keyboard is hidden by %s", async (_, kept, change, status, sounds) => {
  const app = await open();
  await runTimersUntil(app.appSettingService.updateAppSettings({ historyDurationSeconds: kept }));
  await runTimersUntil(app.session.startRecording());
  const { audioId } = app.session.state;
  await advanceTime(2000);
  app.phone.settings.change(change);
  await advanceTime(50);
  await runTimersUntil(app.session.leave());
  await advanceTime(100);
  expect(app.session.state).toMatchObject({ status: "idle", audioId: "" });
  const rows = await runTimersUntil(app.voiceHistoryService.repository.getAll());
  expect(rows.find((row) => row.audio_id === audioId)?.status).toBe(status);
  expect(filesOf(app)).toHaveLength(sounds);
  expect(app.microphoneRecorderService.state.status).toBe("idle");
});

it("does not seem to listen when another app takes the microphone as it opens", async () => {
  const app = await open({ openDelay: 100 });
  const started = app.session.startRecording();
  await advanceTime(80);
  app.phone.settings.change({ microphoneTaken: true });
  app.phone.settings.change({ microphoneTaken: false });
  await runTimersUntil(started);
  await advanceTime(200);
  const message = "microphone is interrupted by other app (-20001)";
  expect(app.session.state).toMatchObject({ status: "error", errorDetails: { message } });
  expect(app.phone.isRecording).toBe(false);
});

it("writes down what was said to a recorder that has died without a word", async () => {
  const app = await open();
  app.answer({ path: "/ai/voice_flow", at: undefined, text: "Until then." });
  await runTimersUntil(app.session.startRecording());
  await advanceTime(2000);
  // From now on the app hears nothing of its recorder.
  app.microphoneRecorderService.destroy();
  app.phone.settings.change({ microphoneTaken: true });
  await advanceTime(5000);
  await processed(app);
  expect(app.session.state.refinedText).toBe("Until then.");
});

it.each<[string, (app: App) => Promise<unknown>]>([
  ["its field was left", ({ session }) => session.stopService()],
  ["it was cancelled", ({ session }) => session.cancelRecording()],
])("hears the next dictation although %s just before", async (_, end) => {
  const app = await open({ finishDelay: 100 });
  await runTimersUntil(app.session.startRecording());
  await advanceTime(1000);
  const ended = end(app);
  await runTimersUntil(app.session.startRecording());
  await runTimersUntil(ended);
  await advanceTime(500);
  expect(app.session.state.status).toBe("recording");
  expect(app.phone.isRecording).toBe(true);
  const closed = app.phone.log().filter(({ name }) => name === "QVAudioRecorderModule.stopService");
  expect(closed).toEqual([]);
});

it("closes the microphone of a cancelled dictation also when the next one is refused", async () => {
  const app = await open({ finishDelay: 100 });
  await runTimersUntil(app.session.startRecording());
  await advanceTime(1000);
  const cancelled = app.session.cancelRecording();
  app.phone.settings.change({ online: false });
  expect(await runTimersUntil(app.session.startRecording())).toBe(false);
  await runTimersUntil(cancelled);
  await advanceTime(200);
  expect(app.microphoneRecorderService.state.status).toBe("idle");
  const calls = app.phone.log().map(({ name }) => name);
  expect(calls).toContain("QVAudioRecorderModule.stopService");
});

it("begins anew while a refused start still takes back what it has begun", async () => {
  const app = await open({ finishDelay: 300 });
  app.phone.settings.change({ online: false });
  const refused = app.session.startRecording();
  await advanceTime(50);
  expect(app.session.state.status).toBe("error");
  app.phone.settings.change({ online: true });
  await runTimersUntil(app.session.startRecording());
  expect(await runTimersUntil(refused)).toBe(false);
  expect(app.session.state.status).toBe("recording");
  expect(app.phone.isRecording).toBe(true);
});

it("brings its text although neither history nor socket work", async () => {
  const app = await open();
  const history = new Sqlite(join(app.phone.folder, "documents/talvoranDB.db"));
  history.exec(
    "CREATE TRIGGER full BEFORE INSERT ON VoiceHistoryTable BEGIN SELECT RAISE(ABORT, 'full'); END",
  );
  history.close();
  app.answer({ at: "clip", drop: true });
  app.answer({ path: "/ai/voice_flow", at: undefined, text: "Here it is." });
  await dictate(app, 4500);
  await processed(app);
  expect(app.session.state.refinedText).toBe("Here it is.");
  await advanceTime(100);
  // All that there is to write its row from.
  expect(filesOf(app)).toEqual(["record_audio.ogg"]);
});

it("brings its text and closes the microphone although the recorder fails for a while", async () => {
  const app = await open();
  await runTimersUntil(app.session.startRecording());
  await advanceTime(1200);
  app.phone.failFor(1000, "QVAudioRecorderModule");
  app.answer({ text: "All of it." });
  app.answer({ path: "/ai/voice_flow", at: undefined, text: "All of it." });
  await runTimersUntil(app.session.stopRecording());
  await processed(app);
  expect(app.session.state).toMatchObject({ status: "success", refinedText: "All of it." });
  await advanceTime(3000);
  expect(app.phone.isRecording).toBe(false);
});

it("tells how long a recording is although its row does not know it yet", async () => {
  const app = await open();
  vi.spyOn(app.voiceHistoryService, "updateHistoryByAudioId").mockReturnValue(
    new Promise(() => {}),
  );
  app.answer({ at: "clip", silent: true });
  app.answer({ silent: true });
  app.answer({ path: "/ai/voice_flow", at: undefined, text: "Here it is." });
  await dictate(app);
  await processed(app);
  const { body } = app.server.control.log().find(({ path }) => path === "/ai/voice_flow") ?? {};
  const { audio_metadata } = body as { audio_metadata: string };
  expect(JSON.parse(audio_metadata).audio_duration).toBeGreaterThan(1);
});

it("a cancelled dictation stays cancelled, whatever the server still says", async () => {
  const app = await open();
  app.answer({ text: "Too late.", delay: 500 });
  const { audioId } = await dictate(app);
  await runTimersUntil(app.session.cancelRecording());
  await advanceTime(2000);
  expect(app.session.state).toMatchObject({ status: "idle", refinedText: "" });
  const row = await runTimersUntil(app.row(audioId));
  expect(row?.status).toBe("dismissed");
  expect(row?.duration).toBeGreaterThan(1);
});

it.each<[string, (app: App) => Promise<unknown>]>([
  ["is cancelled", ({ session }) => session.cancelRecording()],
  [
    "is cancelled while it stops",
    ({ session }) => Promise.all([session.stopRecording(), session.cancelRecording()]),
  ],
  [
    "is refused by the server",
    async ({ session }) => session.handleRefineError(session.state.audioId ?? "", FAILED, 1, "No"),
  ],
])("a recording that %s keeps its length and one file", async (_, end) => {
  const app = await open();
  await runTimersUntil(app.session.startRecording());
  const { audioId } = app.session.state;
  await advanceTime(4500);
  await runTimersUntil(end(app));
  await advanceTime(100);
  expect((await runTimersUntil(app.row(audioId)))?.duration).toBeGreaterThan(3);
  expect(filesOf(app)).toEqual(["record_audio.ogg"]);
  expect(app.microphoneRecorderService.state.status).toBe("idle");
});

it.each<[string, (app: App) => unknown]>([
  ["still shows", () => {}],
  [
    "was touched away",
    ({ session, dispatchDictation }) => dispatchDictation("rested", session.state.audioId),
  ],
  [
    "has given way to the next dictation",
    ({ session }) => runTimersUntil(session.startRecording()),
  ],
])("a text stays in the history that comes when the notice of its failure %s", async (_, act) => {
  const app = await open();
  const { audioId } = await dictate(app);
  const { session } = app;
  session.handleRefineError(audioId, FAILED, 1, "No");
  await act(app);
  session.handleRefineSuccess(audioId, "All the same.");
  session.handleRefineError(audioId, FAILED, 2, "Gone");
  await advanceTime(100);
  const kept = { status: "transcript", text: "All the same." };
  expect(await runTimersUntil(app.row(audioId))).toMatchObject(kept);
});

it("a failed dictation brings its text when it is sent again", async () => {
  const app = await open();
  app.answer({ drop: true });
  const { audioId } = await dictate(app);
  await processed(app);
  expect(app.session.state.errorType).toBe(FAILED);
  app.answer({ path: "/ai/voice_flow", at: undefined, text: "Here it is." });
  await runTimersUntil(app.session.retryProcessing());
  await advanceTime(1);
  await vi.waitFor(() => expect(app.session.state.status).toBe("success"), 5000);
  expect(app.session.state).toMatchObject({ audioId, refinedText: "Here it is." });
});

it.each([
  ["", -1, { status: "transcript", text: "All the same." }, 1],
  [", although its recording is gone by then", 0, { text: "All the same." }, 0],
])("a second try brings the text that has come meanwhile%s", async (_, kept, row, sounds) => {
  const app = await open();
  await runTimersUntil(app.appSettingService.updateAppSettings({ historyDurationSeconds: kept }));
  const { audioId } = await dictate(app);
  app.session.handleRefineError(audioId, FAILED, 1, "No");
  app.session.handleRefineSuccess(audioId, "All the same.");
  app.session.handleRefineSuccess(audioId, "By another way.");
  await advanceTime(100);
  expect(filesOf(app)).toHaveLength(sounds);
  await runTimersUntil(app.session.retryProcessing());
  expect(app.session.state).toMatchObject({ status: "success", refinedText: "All the same." });
  await advanceTime(100);
  expect(await runTimersUntil(app.row(audioId))).toMatchObject(row);
  expect(app.uploads()).toBe(0);
});

it.each<[string, Partial<Rule>, string]>([
  ["brings the text of", { text: "First." }, "First."],
  ["sends the recording once more after a failure of", { status: 500 }, "Second."],
])("a second try %s the upload that still runs", async (_, first, text) => {
  const app = await open();
  const upload = { path: "/ai/voice_flow", at: undefined };
  app.answer({ at: "clip", silent: true });
  app.answer({ silent: true });
  app.answer({ ...upload, delay: 500, ...first });
  app.answer({ ...upload, text: "Second." });
  const { audioId } = await dictate(app);
  await advanceTime(3100);
  app.session.handleRefineError(audioId, FAILED, 1, "No");
  await runTimersUntil(app.session.retryProcessing());
  await vi.waitFor(() => expect(app.session.state.status).toBe("success"), 3000);
  expect(app.session.state.refinedText).toBe(text);
});

it("says so when the history cannot be read for a second try", async () => {
  const app = await open();
  const { audioId } = await dictate(app);
  app.session.handleRefineError(audioId, FAILED, 1, "No");
  vi.spyOn(app.voiceHistoryService, "getHistoryByAudioId").mockRejectedValue(new Error("Locked"));
  await runTimersUntil(app.session.retryProcessing());
  await advanceTime(100);
  expect(app.session.state).toMatchObject({ status: "error", errorDetails: { retryable: true } });
});

it("uses what was said before another app took the microphone", async () => {
  const app = await open();
  app.answer({ text: "Until then." });
  await runTimersUntil(app.session.startRecording());
  await advanceTime(1500);
  app.phone.settings.change({ microphoneTaken: true });
  await vi.waitFor(() => expect(app.session.state.status).toBe("success"), 5000);
  expect(app.session.state.refinedText).toBe("Until then.");
});

it("keeps a recording that another app interrupts while its files can't be read", async () => {
  const app = await open();
  await runTimersUntil(app.session.startRecording());
  await advanceTime(1500);
  app.phone.failFor(500, "FileSystemModule");
  app.phone.settings.change({ microphoneTaken: true });
  await advanceTime(100);
  await processed(app);
  await advanceTime(1000);
  expect(filesOf(app)).toContain("record_audio.ogg");
  const rows = await runTimersUntil(app.voiceHistoryService.repository.getAll());
  expect(rows).toHaveLength(1);
});

it("understands a phone that writes lengths with their unit", async () => {
  const app = await open();
  app.answer({ text: "Until then." });
  await runTimersUntil(app.session.startRecording());
  await advanceTime(1500);
  const { data } = await runTimersUntil(app.microphoneRecorderService.stopRecording());
  const ended = { ...data, audio_time: `${data.audio_time}s` } as AudioRecordingStopResult;
  const params = { code: -20003, event: "device_lost", status: "idle", data: ended };
  app.phone.emit("keyboard", "audio_exception", { params });
  await advanceTime(100);
  await vi.waitFor(() => expect(app.session.state.refinedText).toBe("Until then."), 5000);
});

it("ends a silent recording, which the history does not show", async () => {
  const app = await open();
  await runTimersUntil(app.session.startRecording());
  const { audioId } = app.session.state;
  await runTimersUntil(app.microphoneRecorderService.startSilentDetection());
  await advanceTime(11_000);
  expect(app.session.state).toMatchObject({
    status: "error",
    errorDetails: { message: "Audio was silent" },
  });
  await advanceTime(3000);
  expect(app.session.state.status).toBe("idle");
  expect(await runTimersUntil(app.row(audioId))).toMatchObject({ status: null });
  expect(app.microphoneRecorderService.state.status).toBe("idle");
});

it("ends a recording at its limit and still writes it down", async () => {
  const app = await open();
  app.answer({ text: "All of it." });
  const told: unknown[] = [];
  app.useDictation.subscribe(({ status, shouldShowWarning, errorDetails }) => {
    const state = errorDetails?.message ?? (shouldShowWarning ? "warning" : status);
    if (told.at(-1) !== state) told.push(state);
  });
  await runTimersUntil(app.session.startRecording());
  await advanceTime(9 * 60_000);
  await vi.waitFor(() => expect(app.session.state.status).toBe("success"), 20_000);
  const ended = "Transcription session ended";
  expect(told).toEqual(["starting", "recording", "warning", ended, "success"]);
}, 180_000);

it("lets go of every clip that it has sent", async () => {
  const app = await open();
  const socket = app.session.webSocketService;
  const clips: WeakRef<Uint8Array>[] = [];
  const send = socket.sendAudioChunk.bind(socket);
  socket.sendAudioChunk = (audioId, bytes, options) => {
    clips.push(new WeakRef(bytes));
    send(audioId, bytes, options);
  };
  await runTimersUntil(app.session.startRecording());
  await advanceTime(31_000);
  setFlagsFromString("--expose-gc");
  const collectGarbage = runInNewContext("gc");
  await new Promise((resolve) => nextTurn(resolve));
  collectGarbage();
  expect(clips.length).toBeGreaterThan(5);
  expect(clips.filter((clip) => clip.deref())).toEqual([]);
});

it("sends a recording another way when the line fails that was to take it", async () => {
  const app = await open();
  const { webSocketService: socket } = app.session;
  app.server.sockets.closeAll();
  await vi.waitFor(() => expect(socket.isConnected()).toBe(false));
  let cut: (() => void) | undefined;
  vi.spyOn(app.server.sockets, "accept").mockImplementationOnce((_request, line) => {
    cut = () => line.destroy();
  });
  app.answer({ path: "/ai/voice_flow", at: undefined, text: "Uploaded." });
  await dictate(app);
  await vi.waitFor(() => expect(cut).toBeDefined());
  cut?.();
  await processed(app);
  expect(app.session.state.refinedText).toBe("Uploaded.");
});

it("is connected again as soon as the network is back", async () => {
  const { phone, session } = await open();
  const { webSocketService: socket } = session;
  phone.settings.change({ online: false });
  await vi.waitFor(() => expect(socket.isConnected()).toBe(false));
  phone.settings.change({ online: true });
  await vi.waitFor(() => expect(socket.isConnected()).toBe(true));
});

it("knows that a line has ended although the phone is slow to say so", async () => {
  const app = await open();
  const { webSocketService: socket } = app.session;
  await runTimersUntil(app.session.startRecording());
  await vi.waitFor(() => expect(app.sent()).toHaveLength(2));
  vi.spyOn(app.WebSocket.prototype, "close").mockImplementation(() => {});
  for (const isConnected of [false, true]) {
    app.phone.emit("keyboard", "reachabilityDidChange", { isConnected });
  }
  await vi.waitFor(() => expect(socket.isConnected()).toBe(true));
  app.answer({ path: "/ai/voice_flow", at: undefined, text: "All of it." });
  await advanceTime(1000);
  await runTimersUntil(app.session.stopRecording());
  await processed(app);
  expect(app.session.state.refinedText).toBe("All of it.");
  expect(app.sent().map(({ type }) => type)).not.toContain("end_audio");
});

const deaf = (app: App) => app.answer({ at: "open", delay: 60_000 });

it.each<[string, (app: App) => unknown, Partial<Rule>]>([
  ["from which nobody reads once an upload was quicker", deaf, { text: "Uploaded." }],
  ["from which nobody reads once neither has brought a text", deaf, { status: 500 }],
  [
    "that never opens",
    ({ server }) =>
      vi.spyOn(server.sockets, "accept").mockImplementationOnce((_request, line) => {
        onTestFinished(() => void line.destroy());
      }),
    { text: "Uploaded." },
  ],
])("leaves a line %s", async (_, cut, upload) => {
  const app = await open();
  const { webSocketService: socket } = app.session;
  cut(app);
  app.phone.settings.change({ online: false });
  await vi.waitFor(() => expect(socket.isConnected()).toBe(false));
  app.phone.settings.change({ online: true });
  app.answer({ path: "/ai/voice_flow", at: undefined, ...upload });
  await dictate(app);
  await processed(app);
  expect(app.session.state.refinedText).toBe(upload.text ?? "");
  app.answer({ text: "By the new line." });
  await dictate(app);
  await processed(app);
  expect(app.session.state.refinedText).toBe("By the new line.");
  expect(app.uploads()).toBe(1);
});

it("takes up another user's credential at once", async () => {
  const app = await open();
  const { webSocketService } = app.session;
  const other = app.server.signIn({ email: "other@example.com" });
  webSocketService.updateUserToken({ userId: other.user_id, token: other.refresh_token });
  await vi.waitFor(() => expect(webSocketService.isConnected()).toBe(true));
  const users = app.server.control.log().filter(({ path }) => path === SOCKET);
  expect(users.at(-1)?.user_id).toBe(other.user_id);
});

it.each<[string, Partial<Rule>, number?, boolean?]>([
  ["has its text", { text: "Open sesame." }],
  ["has its text, and no history is kept", { text: "Open sesame." }, 0],
  ["has failed", { drop: true }],
  ["went into a field that could not be stored", { text: "Open sesame." }, -1, false],
])("nothing is left of a spoken password that %s", async (_, rule, kept = -1, isStored = true) => {
  const app = await open();
  await runTimersUntil(app.appSettingService.updateAppSettings({ historyDurationSeconds: kept }));
  const field = { keyboardType: 7 };
  if (isStored) await runTimersUntil(app.storeKeyboardInputContext(field));
  else app.dispatchDictation("placed", app.beginDictation() ?? "", { field });
  // Staff phones also write down what goes on.
  const info = await runTimersUntil(app.sharedStorageService.getItem("userInfo"));
  const auth = info?.auth as AuthInfo;
  const staff = { ...info, email: "ada@morvex.local", created_at: "2026-01-01T00:00:00Z" };
  await runTimersUntil(app.sharedStorageService.setItem("userInfo", staff));
  app.answer(rule);
  const { audioId: audio_id } = await dictate(app);
  expect(await runTimersUntil(app.voiceHistoryService.repository.getAll())).toEqual([]);
  await processed(app);
  expect(app.session.state.refinedText).toBe(rule.text ?? "");
  await advanceTime(100);
  // "Retry" needs it.
  expect(filesOf(app).includes("record_audio.ogg")).toBe(!rule.text);
  await runTimersUntil(app.session.leave());
  // The server answers once more when the keyboard is there again.
  app.session.initialize();
  const heard = vi.fn();
  app.session.addListener("onWebSocketReceiveMessage", heard);
  const late = { K: "refine_completed", V: { audio_id, refined_text: "Open sesame." } };
  await vi.waitFor(() => {
    app.server.sockets.send(auth.user_id ?? "", [late]);
    expect(heard).toHaveBeenCalled();
  }, 3000);
  await advanceTime(100);
  expect(filesOf(app)).toEqual([]);
  expect(filesWith(app.phone.folder, "Open sesame")).toEqual([]);
});
