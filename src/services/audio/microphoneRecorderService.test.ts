// @vitest-environment jsdom
import { expect, it, onTestFinished, vi } from "vitest";
import type { SettingsChange } from "../../../phone/contract";
import { onIOS } from "../../../phone/testing/onIOS";
import { TestPhone } from "../../../phone/testing/phone";
import { renderHook } from "../../../phone/testing/renderHook";
import type { ToastHost } from "../../ui/overlays/GlobalToast";

const load = async () => ({
  ...(await import("./microphoneRecorderService")),
  ...(await import("./microphoneRecorderStore")),
  ...(await import("./useInitMicrophoneRecorder")),
  ...(await import("./dynamicIsland/dynamicIslandService")),
  ...(await import("./pictureInPicture/pipControlService")),
  ...(await import("../../foundation/native/QVAudioRecorderModule")),
  ...(await import("../../foundation/settings/appSettingService")),
  ...(await import("../../foundation/storage/sharedStorageService")),
  ...(await import("../../i18n/initI18n")),
  ...(await import("../../locales/main/localeFilesMap")),
  ...(await import("../../ui/overlays/GlobalToast")),
});

/** The main app with its recorder; its toasts go into a list. */
async function openApp(settings: SettingsChange = {}, system = load) {
  const phone = new TestPhone({ computerMicrophone: false, ...settings });
  const app = await phone.run("main", system);
  await app.initI18n(app.MAIN_LOCALE_FILES_MAP, "main");
  const toasts: unknown[] = [];
  app.setToastHost({
    renderVariant: (_, message) => {
      toasts.push(message);
      return () => null as never;
    },
    show: () => undefined,
  } as Partial<ToastHost> as ToastHost);
  const service = app.microphoneRecorderService;
  const recorder = renderHook(app.useInitMicrophoneRecorder);
  const states: string[] = [];
  service.addListener("onStateChange", ({ status }) => states.push(status));
  const exceptions: unknown[] = [];
  service.addListener("onAudioException", (event) => exceptions.push(event));
  return { ...app, phone, service, recorder, states, exceptions, toasts };
}

it("opens, records, stops and closes, and the other app sees the last state", async () => {
  const { phone, service, states, recorder } = await openApp();
  const keyboard = await phone.run("keyboard", load);
  const started = await service.startRecording();
  await vi.waitFor(() => expect(levels(phone)).toBeGreaterThan(0));
  const stopped = await service.stopRecording();
  expect(stopped.success && stopped.data.oggFilePath).toBe(started.data?.oggFilePath);
  expect(stopped.data.audio_time).toBeGreaterThan(0);
  expect(await service.getAudioClipFiles(started.data?.oggClipsPath ?? "")).toMatchObject({
    success: true,
    data: [{ fileIndex: 1 }],
  });
  await service.startRecording();
  await service.cancelRecording();
  await service.stopService();
  expect(states.join(" ")).toBe("starting recording active recording active idle");

  recorder.unmount();
  await service.startService();
  await vi.waitFor(async () => {
    const seen = await keyboard.microphoneRecorderStateActions.syncMicrophoneRecorderState();
    expect(seen).toEqual(service.state);
  });
});

it("is closed when the last word was to close it", async () => {
  const { service } = await openApp();
  await Promise.all([service.startService(), service.stopService()]);
  expect(service.state.status).toBe("idle");
  await Promise.all([service.stopService(), service.startRecording()]);
  expect(service.state.status).toBe("recording");
  await Promise.all([service.stopRecording(), service.stopService()]);
  expect(service.state.status).toBe("idle");
});

it.each<[string, SettingsChange, boolean, string[]]>([
  ["is taken", { microphoneTaken: true }, true, []],
  ["is broken", { microphoneBroken: true }, false, ["Audio service start failed (-10001)"]],
])("does not start while the microphone %s", async (_, settings, isInterrupted, texts) => {
  const { service, toasts } = await openApp(settings);
  expect(await service.startService()).toMatchObject({ success: false });
  expect(await service.startRecording()).toMatchObject({ success: false });
  expect(service.state).toMatchObject({ status: "idle", isInterrupted });
  expect(toasts).toEqual([...texts, ...texts]);
});

const began = { event: "interruption_began", status: "idle" };
const closed = { event: "recording_failed", status: "idle" };
it.each([
  ["taken by an app", { code: -20001, ...began }, "idle", true, []],
  ["taken by a call", { code: -20004, ...began }, "idle", true, []],
  [
    "free again",
    { code: -20002, event: "interruption_ended", status: "active" },
    "active",
    false,
    [],
  ],
  [
    "another device",
    { code: -20003, event: "device_changed", status: "active" },
    "active",
    false,
    [],
  ],
  ["paused", { code: -20009, event: "paused", status: "paused" }, "recording", false, []],
  ["closed", { code: -10005, ...closed }, "idle", false, [expect.stringMatching(/ \(-10005\)$/)]],
  [
    "closed for no known reason",
    { code: 0, ...closed },
    "idle",
    false,
    ["Audio service exception"],
  ],
])("follows the phone: %s", async (_, params, status, isInterrupted, texts) => {
  const { phone, service, exceptions, toasts } = await openApp();
  await service.startRecording();
  phone.emit("main", "audio_exception", { params });
  // The phone answers after what it has told before.
  await service.stopSilentDetection();
  expect(service.state).toMatchObject({ status, isInterrupted });
  expect(exceptions).toEqual(params.event === "interruption_ended" ? [] : [{ params }]);
  expect(toasts).toEqual(texts);
});

it("gives what was recorded to a stop that comes after an interruption", async () => {
  const { phone, service } = await openApp();
  const started = await service.startRecording();
  await vi.waitFor(() => expect(levels(phone)).toBeGreaterThan(0));
  phone.settings.change({ microphoneTaken: true });
  const { success, data } = await service.stopRecording();
  expect([success, data.oggFilePath]).toEqual([true, started.data?.oggFilePath]);
  expect(data.audio_time).toBeGreaterThan(0);
  expect(service.state).toMatchObject({ status: "idle", isInterrupted: true });
  expect(await service.stopRecording()).toMatchObject({ success: false, data: { audio_time: 0 } });
});

it("does not take the microphone back for a keyboard that has no use for it", async () => {
  const { phone, service, exceptions, QVAudioRecorderModule } = await openApp();
  vi.stubGlobal("__IS_KEYBOARD__", true);
  onTestFinished(() => void vi.unstubAllGlobals());
  await service.startRecording();
  phone.settings.change({ microphoneTaken: true });
  await vi.waitFor(() => expect(exceptions).toHaveLength(1));
  phone.settings.change({ microphoneTaken: false });
  // Its turn comes after all that the phone does by itself.
  await QVAudioRecorderModule.stopRecording();
  expect(service.state).toMatchObject({ status: "idle", isInterrupted: true });
});

it("closes the microphone after each recording where a small window keeps the app ready", async () => {
  const { service, appSettingService, pipControlService, states } = await openApp({}, onIOS(load));
  await appSettingService.updateAppSettings({ iosKeepActiveMode: "pictureInPicture" });
  await service.startRecording();
  expect(pipControlService.state.status).toBe("ready");
  await service.stopRecording();
  expect(states).toEqual(["starting", "recording", "idle"]);
  expect(pipControlService.state.status).toBe("ready");
});

it("closes the microphone when the user has closed the live activity", async () => {
  const { service, dynamicIslandService } = await openApp({}, onIOS(load));
  const isActive = vi.spyOn(dynamicIslandService, "isActive").mockResolvedValue(false);
  vi.spyOn(dynamicIslandService, "isSupported").mockResolvedValue(true);
  vi.spyOn(dynamicIslandService, "isEnabled").mockResolvedValue(true);
  await service.startRecording();
  await service.keepActiveSign.checkDynamicIslandStatus();
  expect(service.state.status).toBe("recording");
  await service.stopRecording();
  isActive.mockResolvedValueOnce(true);
  await service.keepActiveSign.checkDynamicIslandStatus();
  expect(service.state.status).toBe("active");
  await service.keepActiveSign.checkDynamicIslandStatus();
  expect(service.state.status).toBe("idle");
});

const levels = (phone: TestPhone) =>
  phone.log().filter(({ name }) => name === "audio_ripples_data").length;
