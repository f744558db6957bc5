import { mkdirSync, renameSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { afterEach, expect, it, onTestFinished, vi } from "vitest";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { synthesizeSpeechFile } from "../../../phone/testing/speech";
import type { ResponseRule } from "../../../server/ServerControl";
import { startTalvoranServer } from "../../../server/startTalvoranServer";
import { splitIntoClips } from "../../../server/testing/splitIntoClips";
import { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";
import type { VoiceHistoryValues } from "./VoiceHistoryModel";

const { TRANSCRIPT, COMMAND, TRANSLATION } = VoiceSessionModeEnum;

afterEach(() => void vi.useRealTimers());

const loadModules = async () => ({
  ...(await import("./voiceHistoryService")),
  ...(await import("./voiceRetryService")),
  ...(await import("../api/apiHost")),
  ...(await import("../api/networkInfoService")),
  ...(await import("../../foundation/storage/sharedStorageService")),
  ...(await import("../../i18n/initI18n")),
  ...(await import("../../locales/main/localeFilesMap")),
});

const UPLOAD_PATH = "/ai/voice_flow";
const createTextRule = (text: string) => ({ text });
const DELAYED_RULE = { delay: 3000 };

/**
 * Opens the main app with a signed-in user and a failed dictation. The server responds to uploads
 * according to `responseRule`.
 */
async function openApp(
  responseRule: Partial<ResponseRule> = createTextRule("Hello."),
  values: VoiceHistoryValues = {},
) {
  const server = await startTalvoranServer();
  onTestFinished(() => server.close());
  server.control.addRule({ path: UPLOAD_PATH, times: 0, ...responseRule });
  const phone = new FaultyPhone();
  const app = await phone.loadInApp("main", loadModules);
  await app.initI18n(app.MAIN_LOCALE_FILES_MAP, "main");
  await app.sharedStorageService.setItem("userInfo", {
    auth: { ...server.signIn({ email: "someone@example.com" }) },
  });
  await app.setTalvoranAPIHost(server.url);

  const path = join(phone.folder, "documents/audio/a1/record_audio.ogg");
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, "sound");
  const row = await app.voiceHistoryService.addHistory({
    audio_id: "a1",
    audio_local_path: path,
    status: "error",
    mode: TRANSCRIPT,
    duration: 2.5,
    refined_text: "",
    ...values,
  });
  const retryEvents: unknown[] = [];
  app.voiceRetryService.addListener("onRetryHistoryChange", ({ id }, change) =>
    retryEvents.push([id, change]),
  );
  const readStoredRow = async () => {
    const historyRow = await app.voiceHistoryService.getHistoryById(row.id);
    return [historyRow?.status, historyRow?.refined_text];
  };
  const getSentForms = () =>
    server.control.getLog().map(({ body }) => body as Record<string, unknown>);
  return { phone, ...app, server, row, path, getSentForms, retryEvents, readStoredRow };
}

const createFailure = (errorType: string, message: string) => ({
  success: false,
  status: "error",
  errorType,
  errorDetails: { code: -1, message },
  audioId: "a1",
});

const NOTIFICATION = { android: { display: { title: "Pause", description: "Back at ten." } } };

it.each<[string, Partial<ResponseRule>, Record<string, unknown>]>([
  [
    "the notification's text as the error if the response contains a notification",
    { status: 400, body: { message: "unseen", important_notification: NOTIFICATION } },
    {
      ...createFailure("websocket_error", "Pause\nBack at ten."),
      importantNotification: NOTIFICATION,
    },
  ],
  [
    "the server's error message if the notification in the response is empty",
    { status: 200, body: { status: "ERROR", message: "Busy.", important_notification: {} } },
    createFailure("websocket_error", "Busy."),
  ],
  [
    "the server's error message if the server rejects the upload",
    { status: 403, body: { detail: { msg: "Sign in to continue" } } },
    createFailure("websocket_error", "Sign in to continue"),
  ],
  [
    "a general error if a gateway responds with an HTML page",
    { status: 502, body: "<html>", type: "text/html" },
    createFailure("unknown_error", "Something's not right"),
  ],
  ...["", "<html>", [], { status: "OK" }, { data: {} }, { data: { refine_text: ["Hello."] } }].map(
    (body): [string, Partial<ResponseRule>, Record<string, unknown>] => [
      `a general error if the response contains no transcript: ${JSON.stringify(body)}`,
      { status: 200, body },
      createFailure("unknown_error", "Something's not right"),
    ],
  ),
  [
    "a network error if the connection is lost",
    { drop: true },
    createFailure("network_error", "Poor internet connection"),
  ],
])("retrying a failed dictation returns %s", async (_, responseRule, expected) => {
  const { voiceRetryService, row, retryEvents, readStoredRow } = await openApp(responseRule);
  const result = await voiceRetryService.retryByHistoryId(row.id);
  expect(result).toEqual({ ...expected, timestamp: expect.any(Number) });
  expect(retryEvents).toEqual([
    [row.id, { timestamp: expect.any(Number), audioId: "a1", status: "processing" }],
    [row.id, result],
  ]);
  await expect.poll(readStoredRow).toEqual(["error", ""]);
  expect(voiceRetryService.abortControllers.size).toBe(0);
});

it("retrying a dictation returns an error if the upload is cancelled, times out or loses the connection", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const rowValues = { status: "transcript" } as const;
  const { phone, server, voiceRetryService, row } = await openApp(
    { ...DELAYED_RULE, times: 1 },
    rowValues,
  );
  const retryAndInterrupt = async (interrupt: () => unknown) => {
    const result = voiceRetryService.retryByHistoryItem(row);
    // Wait until the server has received the upload. The response is delayed, so the upload can
    // still be interrupted.
    await vi.waitUntil(() => server.control.peekRule(UPLOAD_PATH) === null);
    await interrupt();
    server.control.addRule({ path: UPLOAD_PATH, ...DELAYED_RULE });
    return result;
  };
  const abortedFailure = {
    errorType: "network_error",
    errorDetails: { message: "Transcript failed to load" },
  };
  const connectionFailure = {
    errorType: "network_error",
    errorDetails: { message: "Poor internet connection" },
  };
  expect(await retryAndInterrupt(() => voiceRetryService.cancelByHistoryId(row.id))).toMatchObject(
    abortedFailure,
  );
  expect(await retryAndInterrupt(() => vi.advanceTimersByTime(15_000))).toMatchObject(
    connectionFailure,
  );
  expect(await retryAndInterrupt(() => phone.settings.update({ online: false }))).toMatchObject(
    connectionFailure,
  );
});

it("extends the upload timeout for long recordings", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const { server, voiceRetryService, row } = await openApp(
    { ...createTextRule("Hello."), delay: 500, times: 1 },
    { duration: 30 },
  );
  const result = voiceRetryService.retryByHistoryItem(row);
  await vi.waitUntil(() => server.control.peekRule(UPLOAD_PATH) === null);
  vi.advanceTimersByTime(25_000);
  vi.useRealTimers();
  expect(await result).toMatchObject({ refinedText: "Hello." });
});

it.each<[string, VoiceHistoryValues, string]>([
  ["the recording was deleted", { audio_local_path: "/audio/gone/a.ogg" }, "No audio file"],
  ["the row has no recording", { audio_local_path: null }, "No audio file"],
  ["there is no network", {}, "No internet connection"],
])(
  "a retry uploads nothing and doesn't change the history row if %s",
  async (reason, values, message) => {
    const row = { ...values, status: "dismissed" as const };
    const { phone, networkInfoService, voiceRetryService, ...app } = await openApp(undefined, row);
    if (reason.includes("network")) {
      phone.settings.update({ online: false });
      await expect.poll(() => networkInfoService.isNetworkConnected).toBe(false);
    }
    const result = await voiceRetryService.retryByHistoryId(app.row.id);
    expect(result).toMatchObject({ success: false, audioId: "a1", errorDetails: { message } });
    expect(app.retryEvents).toHaveLength(2);
    expect(app.getSentForms()).toEqual([]);
    expect(await app.readStoredRow()).toEqual(["dismissed", ""]);
  },
);

it("retryByHistoryId() returns an error for an unknown ID", async () => {
  const { voiceRetryService, retryEvents } = await openApp();
  const result = await voiceRetryService.retryByHistoryId("unknown");
  expect(result).toMatchObject({ success: false, errorDetails: { message: "No audio file" } });
  expect(retryEvents).toEqual([]);
});

it.each<[string, Partial<ResponseRule>, VoiceHistoryValues, unknown[]]>([
  ["the transcript from the server", createTextRule("Hello."), {}, ["transcript", "Hello."]],
  [
    "a rewritten text without its Markdown formatting",
    createTextRule("**Hi**"),
    { mode: COMMAND },
    ["transcript", "Hi"],
  ],
  [
    "a dictated text with its Markdown formatting",
    createTextRule("**Hi**"),
    {},
    ["transcript", "**Hi**"],
  ],
  [
    "the previous transcript if the server returns an empty one",
    createTextRule(""),
    { refined_text: "Old." },
    ["transcript", "Old."],
  ],
  [
    "the previous transcript if the upload fails",
    { status: 500, body: "" },
    { status: "transcript", refined_text: "Old." },
    ["transcript", "Old."],
  ],
])("after a retry, the history row contains %s", async (_, responseRule, values, expectedRow) => {
  const { voiceRetryService, voiceHistoryService, row, readStoredRow } = await openApp(
    responseRule,
    values,
  );
  const rowUpdate = new Promise((resolve) => voiceHistoryService.once("onUpdateHistory", resolve));
  const result = await voiceRetryService.retryByHistoryItem(row);
  if (result.success) await rowUpdate;
  expect(await readStoredRow()).toEqual(expectedRow);
});

it("retryByHistoryItem() doesn't change the history if updateHistory is false", async () => {
  const { voiceRetryService, row, path, getSentForms, readStoredRow } = await openApp(
    createTextRule("**Hi**"),
    {
      mode: COMMAND,
      audio_local_path: "/audio/gone/record_audio.ogg",
    },
  );
  const result = await voiceRetryService.retryByHistoryItem(row, {
    oggFilePath: path,
    wavFilePath: "",
    updateHistory: false,
    buildFormData(form) {
      form.append("user_over_time", "5");
      return form;
    },
  });
  expect(result).toEqual({
    success: true,
    timestamp: expect.any(Number),
    status: "success",
    debug: expect.objectContaining({ audio_id: "a1" }),
    audioId: "a1",
    sessionMode: "voice_command",
    refinedText: "**Hi**",
  });
  expect(Object.keys(getSentForms()[0] ?? {}).at(-1)).toBe("user_over_time");
  expect(await readStoredRow()).toEqual(["error", ""]);
});

const AUDIO_CONTEXT = { text_insertion_point: { cursor_state: { selected_text: "old" } } };

it.each<[string, VoiceHistoryValues, Record<string, unknown>]>([
  ["a dictation", { mode: TRANSCRIPT }, { mode: "transcript" }],
  [
    "a rewrite",
    { mode: COMMAND, audio_context: AUDIO_CONTEXT as VoiceHistoryValues["audio_context"] },
    { mode: "ask_anything", parameters: '{"selected_text":"old"}' },
  ],
  [
    "a rewrite with the selected text in mode_meta",
    {
      mode: COMMAND,
      audio_context: AUDIO_CONTEXT as VoiceHistoryValues["audio_context"],
      mode_meta: { selected_text: "noted" },
    },
    { mode: "ask_anything", parameters: '{"selected_text":"noted"}' },
  ],
  [
    "a rewrite without selected text",
    { mode: COMMAND },
    { mode: "ask_anything", parameters: "{}" },
  ],
  [
    "a translation",
    { mode: TRANSLATION, mode_meta: { output_language: "de" } },
    { mode: "translation", parameters: '{"output_language":"de"}' },
  ],
])(
  "retrying %s uploads its recording with the original mode and parameters",
  async (_, values, expected) => {
    const { voiceRetryService, row, getSentForms } = await openApp(undefined, {
      audio_metadata: { audio_duration: 3, audio_format: "wav", need_merge: true } as never,
      ...values,
    });
    await voiceRetryService.retryByHistoryItem(row, { updateHistory: false });
    expect(getSentForms()).toEqual([
      {
        audio_id: "a1",
        audio_file: { name: "audio.ogg", type: "audio/ogg", size: 5 },
        audio_context: JSON.stringify(values.audio_context ?? {}),
        audio_metadata:
          '{"audio_duration":2.5,"audio_format":"ogg","need_merge":false,"audio_codec":"opus"}',
        send_time: expect.stringMatching(/^\d+$/),
        is_retry: "true",
        ...expected,
      },
    ]);
  },
);

it("a retry uploads the WAV file if there is no Ogg file", async () => {
  const { voiceRetryService, row, path, getSentForms } = await openApp();
  renameSync(path, path.replace(".ogg", ".wav"));
  await voiceRetryService.retryByHistoryItem(row, { updateHistory: false });
  expect(getSentForms()[0]).toMatchObject({
    audio_file: { name: "audio.wav", type: "audio/wav" },
    audio_metadata: expect.stringContaining('"audio_codec":"pcm"'),
  });
});

it("retrying a failed dictation returns its transcript and saves it in the history", async () => {
  const spokenText = "The meeting starts at ten.";
  const { server, voiceRetryService, row, path, readStoredRow } = await openApp();
  server.control.resetToDefaults();
  writeFileSync(path, splitIntoClips(synthesizeSpeechFile(spokenText), 60)[0] ?? "");
  expect(await voiceRetryService.retryByHistoryItem(row)).toMatchObject({
    refinedText: spokenText,
  });
  await expect.poll(readStoredRow).toEqual(["transcript", spokenText]);
});

it("retrying a dictation returns an error if its transcript can't be saved in the history", async () => {
  const { phone, voiceRetryService, voiceHistoryService, row, readStoredRow } = await openApp();
  // Add a newer row, so that the failed dictation is no longer kept in memory. Otherwise, saving
  // its transcript wouldn't fail.
  await voiceHistoryService.addHistory({ audio_id: "a2", status: "transcript" });
  phone.getFault = (callName) => ({ shouldFail: callName === "DatabaseModule.write" });
  const failure = await voiceRetryService.retryByHistoryId(row.id);
  expect(failure).toMatchObject(createFailure("unknown_error", "Something's not right"));
  phone.getFault = () => ({});
  phone.failCallsFor(1000, "DatabaseModule.write");
  expect(await voiceRetryService.retryByHistoryId(row.id)).toMatchObject({ success: true });
  expect(await readStoredRow()).toEqual(["transcript", "Hello."]);
});
