import { fork } from "node:child_process";
import { once } from "node:events";
import { readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { AudioExceptionEvent } from "../../../src/foundation/native/QVAudioRecorderModule";
import type { RecordingPaths } from "../../audioFiles";
import type { SettingsChange } from "../../contract";
import { listClips } from "../../process/recording/RecordingFolder";
import { advanceTime, runTimersUntil } from "../../testing/fakeTime";
import { RECORDER_OPTIONS } from "../../testing/recorderOptions";
import { decodeOpus, readWavSamples, synthesizeSpeech } from "../../testing/speech";
import { TestPhone } from "../../testing/TestPhone";

const loadRecorder = async () => ({
  ...(await import("../../../src/foundation/native/QVAudioRecorderModule")),
  ...(await import("../../../src/foundation/native/events")),
});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function openRecorder(phone: TestPhone, app: "main" | "keyboard" = "keyboard") {
  const { QVAudioRecorderModule, onNativeEvent } = await phone.loadInApp(app, loadRecorder);
  const exceptions: AudioExceptionEvent["params"][] = [];
  onNativeEvent("audio_exception", ({ params }) => exceptions.push(params));
  return { recorder: QVAudioRecorderModule, exceptions, onNativeEvent };
}

it("saves a recording as one complete file and as three-second clips", async () => {
  const phone = new TestPhone();
  const { recorder, onNativeEvent } = await openRecorder(phone);
  const levels: number[][] = [];
  onNativeEvent("audio_ripples_data", ({ params }) => levels.push(params));
  const startResult = await runTimersUntil(recorder.startRecording(RECORDER_OPTIONS));
  const clipsPath = startResult.data?.oggClipsPath as string;
  await runTimersUntil(
    phone.microphone.playSimulatedInput(
      synthesizeSpeech("I will be ten minutes late for the meeting."),
    ),
  );
  const earlyClips = await runTimersUntil(recorder.getAudioClipFiles(clipsPath));
  await runTimersUntil(
    phone.microphone.playSimulatedInput(synthesizeSpeech("Please start without me.")),
  );
  const { code, data } = await runTimersUntil(recorder.stopRecording());
  const clips = await runTimersUntil(recorder.getAudioClipFiles(clipsPath));

  const sampleCount = Number(data?.audio_time) * 16_000;
  expect([code, earlyClips.data?.length, clips.data?.length]).toEqual([0, 0, 2]);
  expect(sampleCount).toBeGreaterThan(3 * 16_000);
  expect(decodeOpus(data?.oggFilePath as string)).toHaveLength(sampleCount);
  const clipLengths = clips.data?.map(({ filePath }) => decodeOpus(filePath).length) ?? [];
  expect(clipLengths.reduce((sum, length) => sum + length)).toBe(sampleCount);
  expect(Math.abs(levels.length - sampleCount / 1600)).toBeLessThanOrEqual(1);
  expect(Math.max(...levels.flat())).toBeGreaterThan(0.5);
});

it("records WAV files when compression is off", async () => {
  const phone = new TestPhone();
  const { recorder } = await openRecorder(phone);
  const startResult = await runTimersUntil(
    recorder.startRecording({ ...RECORDER_OPTIONS, opusCompression: false }),
  );
  await advanceTime(3500);
  const { data } = await runTimersUntil(recorder.stopRecording());
  const clips = listClips(startResult.data?.wavClipsPath as string);
  const files = [data?.wavFilePath as string, ...clips.map(({ filePath }) => filePath)];
  const [recordingLength, ...clipLengths] = files.map(
    (file) => readWavSamples(readFileSync(file)).length,
  );
  expect(recordingLength).toBe(Number(data?.audio_time) * 16_000);
  expect(clipLengths.sort()).toEqual([(recordingLength as number) - 48_000, 48_000].sort());
});

it("doesn't start recording if the app is killed while the microphone is opening", async () => {
  const phone = new TestPhone({ openDelay: 100 });
  const { recorder } = await openRecorder(phone);
  void recorder.startService(RECORDER_OPTIONS);
  void recorder.startRecording(RECORDER_OPTIONS);
  phone.connect("keyboard");
  await advanceTime(500);
  expect(phone.isRecording).toBe(false);
});

it("lets the main app and the keyboard record at the same time", async () => {
  const phone = new TestPhone();
  const mainApp = await openRecorder(phone, "main");
  const keyboard = await openRecorder(phone, "keyboard");
  await runTimersUntil(mainApp.recorder.startRecording(RECORDER_OPTIONS));
  await runTimersUntil(keyboard.recorder.startRecording(RECORDER_OPTIONS));
  await advanceTime(1000);
  const mainAppResult = await runTimersUntil(mainApp.recorder.stopRecording());
  await advanceTime(1000);
  const keyboardResult = await runTimersUntil(keyboard.recorder.stopRecording());
  expect(Number(mainAppResult.data?.audio_time)).toBeCloseTo(1, 0);
  expect(Number(keyboardResult.data?.audio_time)).toBeCloseTo(2, 0);
  expect(mainAppResult.data?.oggFilePath).not.toBe(keyboardResult.data?.oggFilePath);
});

it.each<[string, SettingsChange, number]>([
  ["another app is using the microphone", { microphoneTaken: true }, -10100],
  ["a phone call is in progress", { phoneCall: true }, -10100],
  ["the microphone is broken", { microphoneBroken: true }, -10001],
  ["the app has no microphone permission", { permissions: { microphone: "denied" } }, -10001],
])("startRecording returns an error while %s", async (_, settings, code) => {
  const { recorder } = await openRecorder(new TestPhone(settings));
  expect((await runTimersUntil(recorder.startService(RECORDER_OPTIONS))).code).toBe(code);
  expect((await runTimersUntil(recorder.startRecording(RECORDER_OPTIONS))).code).toBe(code);
  expect((await runTimersUntil(recorder.stopRecording())).code).toBe(-10004);
});

it("emits interruption events only after startRecording has resolved", async () => {
  const phone = new TestPhone({ openDelay: 100, finishDelay: 200 });
  const { recorder, onNativeEvent } = await openRecorder(phone);
  const events: string[] = [];
  onNativeEvent("audio_exception", ({ params }) => events.push(params.event));
  const startPromise = recorder
    .startRecording(RECORDER_OPTIONS)
    .then(({ code }) => events.push(`${code}`));
  const startTime = Date.now();
  await advanceTime(50);
  phone.settings.update({ microphoneTaken: true });
  phone.settings.update({ microphoneTaken: false });
  await runTimersUntil(startPromise);
  expect(Date.now() - startTime).toBeGreaterThanOrEqual(100);
  await advanceTime(150);
  expect(events).toEqual(["0"]);
  await advanceTime(200);
  expect(events).toEqual(["0", "interruption_began", "interruption_ended"]);
});

it.each<[string, SettingsChange, SettingsChange, number]>([
  ["another app", { microphoneTaken: true }, { microphoneTaken: false }, -20001],
  ["a phone call", { phoneCall: true }, { phoneCall: false }, -20004],
])(
  "stops recording when %s takes over the microphone, and reopens the microphone afterwards",
  async (_, inUseSettings, freeSettings, code) => {
    const phone = new TestPhone();
    const { recorder, exceptions } = await openRecorder(phone);
    const startResult = await runTimersUntil(recorder.startRecording(RECORDER_OPTIONS));
    await advanceTime(2000);
    phone.settings.update(inUseSettings);
    await advanceTime(100);
    expect(exceptions).toMatchObject([{ code, event: "interruption_began", status: "idle" }]);
    const data = exceptions[0]?.data;
    expect(data?.oggFilePath).toBe(startResult.data?.oggFilePath);
    expect(decodeOpus(data?.oggFilePath as string)).toHaveLength(Number(data?.audio_time) * 16_000);

    phone.settings.update(freeSettings);
    await advanceTime(100);
    const resumeEvent = { code: -20002, event: "interruption_ended", status: "active" };
    expect(exceptions.slice(1)).toEqual([resumeEvent]);

    // If the app closes the microphone during the interruption, it is not reopened afterwards.
    phone.settings.update(inUseSettings);
    await runTimersUntil(recorder.stopService());
    phone.settings.update(freeSettings);
    await advanceTime(100);
    expect(exceptions).toHaveLength(3);
    expect(exceptions[2]).not.toHaveProperty("data");
  },
);

it("records silence if the computer's microphone can't be opened", async () => {
  const phone = new TestPhone();
  const { recorder } = await openRecorder(phone);
  phone.microphone.computerSource = { open: () => Promise.reject(new Error("Refused.")) };
  expect((await runTimersUntil(recorder.startRecording(RECORDER_OPTIONS))).code).toBe(0);
  expect(phone.microphone.errorMessage).toBe("Refused.");
  expect(phone.settings.current.computerMicrophone).toBe(false);
  await advanceTime(500);
  const { data } = await runTimersUntil(recorder.stopRecording());
  expect(data?.audio_time).toBeCloseTo(0.5, 1);

  await runTimersUntil(recorder.shareAudioFile());
  expect(phone.shareSheet.file).toEqual({ title: "Share audio", path: data?.oggFilePath });
});

it("ends the recording when the microphone is unplugged", async () => {
  const phone = new TestPhone();
  let unplug = () => {};
  const device = { device_id: "usb", device_name: "Headset", device_type: "Headset" };
  phone.microphone.computerSource = {
    async open(_, onDisconnect) {
      unplug = onDisconnect;
      return { device, close() {} };
    },
  };
  const { recorder, exceptions } = await openRecorder(phone);
  const startResult = await runTimersUntil(recorder.startRecording(RECORDER_OPTIONS));
  expect(startResult.data).toMatchObject({ ...device, input_device: device });
  unplug();
  await advanceTime(100);
  expect(exceptions).toMatchObject([{ code: -20003, status: "idle", data: { audio_time: 0 } }]);
});

it("reports an error and releases the microphone when the audio files cannot be written", async () => {
  const phone = new TestPhone();
  const { recorder } = await openRecorder(phone);
  writeFileSync(join(phone.folder, "documents/audio"), "in the way");
  expect((await runTimersUntil(recorder.startRecording(RECORDER_OPTIONS))).code).toBe(-10003);
  expect(phone.isRecording).toBe(false);
  rmSync(join(phone.folder, "documents/audio"));
  expect((await runTimersUntil(recorder.startRecording(RECORDER_OPTIONS))).code).toBe(0);
  expect((await runTimersUntil(recorder.startRecording(RECORDER_OPTIONS))).code).toBe(-10003);
  const otherFolder = join(phone.folder, "storage/shared");
  expect((await runTimersUntil(recorder.getAudioClipFiles(otherFolder))).code).not.toBe(0);
});

it("emits the silence event only once after ten seconds without speech", async () => {
  const phone = new TestPhone();
  const { recorder, onNativeEvent } = await openRecorder(phone);
  let silenceCount = 0;
  onNativeEvent("audio_silence_detected", () => silenceCount++);
  await runTimersUntil(recorder.startRecording(RECORDER_OPTIONS));
  await advanceTime(11_000);
  expect(silenceCount).toBe(0);
  await runTimersUntil(recorder.startSilentDetection());
  await runTimersUntil(phone.microphone.playSimulatedInput(synthesizeSpeech("Hello.")));
  await advanceTime(9_000);
  expect(silenceCount).toBe(0);
  await advanceTime(12_000);
  expect(silenceCount).toBe(1);
});

it("the audio files are playable even if the process was killed while recording", async () => {
  vi.useRealTimers();
  const phone = new TestPhone();
  const script = join(import.meta.dirname, "../../testing/recordUntilKilled.ts");
  const child = fork(script, [phone.folder], { execArgv: ["--import", "tsx"] });
  const [recordingPaths] = (await once(child, "message")) as [RecordingPaths];
  let writtenSeconds = 0;
  child.on("message", (secondCount: number) => {
    writtenSeconds = secondCount;
    if (secondCount >= 8) child.kill("SIGKILL");
  });
  await once(child, "exit");
  const clips = listClips(recordingPaths.oggClipsPath);
  expect(writtenSeconds).toBeGreaterThanOrEqual(8);
  expect(clips.length).toBeGreaterThanOrEqual(Math.floor((writtenSeconds - 0.1) / 3));
  for (const { filePath } of clips) expect(decodeOpus(filePath)).toHaveLength(48_000);
  expect(decodeOpus(recordingPaths.oggFilePath).length).toBeGreaterThan(
    (writtenSeconds - 0.6) * 16_000,
  );
});
