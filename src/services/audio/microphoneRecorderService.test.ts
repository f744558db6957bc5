// @vitest-environment jsdom
import { expect, it, onTestFinished, vi } from "vitest";
import type { SettingsChange } from "../../../phone/contract";
import { renderHook } from "../../../phone/testing/renderHook";
import { TestPhone } from "../../../phone/testing/TestPhone";
import { withIOSPlatform } from "../../../phone/testing/withIOSPlatform";
import type { ToastController } from "../../ui/overlays/GlobalToast";

const loadModules = async () => ({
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

/**
 * Opens the main app with the recorder service. `toasts` collects the toast messages that the app
 * shows.
 */
async function openApp(settings: SettingsChange = {}, loadApp = loadModules) {
  const phone = new TestPhone({ computerMicrophone: false, ...settings });
  const app = await phone.loadInApp("main", loadApp);
  await app.initI18n(app.MAIN_LOCALE_FILES_MAP, "main");
  const toasts: unknown[] = [];
  app.setToastController({
    renderVariant: (_, message) => {
      toasts.push(message);
      return () => null as never;
    },
    show: () => undefined,
  } as Partial<ToastController> as ToastController);
  const service = app.microphoneRecorderService;
  const recorderHook = renderHook(app.useInitMicrophoneRecorder);
  const states: string[] = [];
  service.addListener("onStateChange", ({ status }) => states.push(status));
  const exceptions: unknown[] = [];
  service.addListener("onAudioException", (event) => exceptions.push(event));
  return { ...app, phone, service, recorderHook, states, exceptions, toasts };
}

it("shares the microphone's state with the keyboard", async () => {
  const { phone, service, states, recorderHook } = await openApp();
  const keyboard = await phone.loadInApp("keyboard", loadModules);
  const startResult = await service.startRecording();
  await vi.waitFor(() => expect(getLevelEventCount(phone)).toBeGreaterThan(0));
  const stopResult = await service.stopRecording();
  expect(stopResult.success && stopResult.data.oggFilePath).toBe(startResult.data?.oggFilePath);
  expect(stopResult.data.audio_time).toBeGreaterThan(0);
  expect(await service.getAudioClipFiles(startResult.data?.oggClipsPath ?? "")).toMatchObject({
    success: true,
    data: [{ fileIndex: 1 }],
  });
  await service.startRecording();
  await service.cancelRecording();
  await service.stopService();
  expect(states.join(" ")).toBe("starting recording active recording active idle");

  recorderHook.unmount();
  await service.startService();
  await vi.waitFor(async () => {
    const syncedState = await keyboard.microphoneRecorderStateActions.syncMicrophoneRecorderState();
    expect(syncedState).toEqual(service.state);
  });
});

it("runs concurrent start and stop calls in the order in which they were made", async () => {
  const { service } = await openApp();
  await Promise.all([service.startService(), service.stopService()]);
  expect(service.state.status).toBe("idle");
  await Promise.all([service.stopService(), service.startRecording()]);
  expect(service.state.status).toBe("recording");
  await Promise.all([service.stopRecording(), service.stopService()]);
  expect(service.state.status).toBe("idle");
});

it.each<[string, SettingsChange, boolean, string[]]>([
  ["is in use by another app", { microphoneTaken: true }, true, []],
  ["is broken", { microphoneBroken: true }, false, ["Audio service start failed (-10001)"]],
])(
  "startRecording() fails if the microphone %s",
  async (_, settings, isInterrupted, expectedToasts) => {
    const { service, toasts } = await openApp(settings);
    expect(await service.startService()).toMatchObject({ success: false });
    expect(await service.startRecording()).toMatchObject({ success: false });
    expect(service.state).toMatchObject({ status: "idle", isInterrupted });
    expect(toasts).toEqual([...expectedToasts, ...expectedToasts]);
  },
);

const INTERRUPTION_BEGAN = { event: "interruption_began", status: "idle" };
const RECORDING_FAILED = { event: "recording_failed", status: "idle" };
it.each([
  ["another app takes the microphone", { code: -20001, ...INTERRUPTION_BEGAN }, "idle", true, []],
  ["a phone call takes the microphone", { code: -20004, ...INTERRUPTION_BEGAN }, "idle", true, []],
  [
    "another app releases the microphone",
    { code: -20002, event: "interruption_ended", status: "active" },
    "active",
    false,
    [],
  ],
  [
    "the audio device changes",
    { code: -20003, event: "device_changed", status: "active" },
    "active",
    false,
    [],
  ],
  [
    "the recorder reports a pause",
    { code: -20009, event: "paused", status: "paused" },
    "recording",
    false,
    [],
  ],
  [
    "the recording fails",
    { code: -10005, ...RECORDING_FAILED },
    "idle",
    false,
    [expect.stringMatching(/ \(-10005\)$/)],
  ],
  [
    "the recording fails without an error code",
    { code: 0, ...RECORDING_FAILED },
    "idle",
    false,
    ["Audio service exception"],
  ],
])(
  "updates the microphone's state when %s",
  async (_, params, status, isInterrupted, expectedToasts) => {
    const { phone, service, exceptions, toasts } = await openApp();
    await service.startRecording();
    phone.emit("main", "audio_exception", { params });
    // Wait until the event has been delivered. This native call returns only after that.
    await service.stopSilentDetection();
    expect(service.state).toMatchObject({ status, isInterrupted });
    expect(exceptions).toEqual(params.event === "interruption_ended" ? [] : [{ params }]);
    expect(toasts).toEqual(expectedToasts);
  },
);

it("stopRecording() returns the audio that was recorded before an interruption", async () => {
  const { phone, service } = await openApp();
  const startResult = await service.startRecording();
  await vi.waitFor(() => expect(getLevelEventCount(phone)).toBeGreaterThan(0));
  phone.settings.update({ microphoneTaken: true });
  const { success, data } = await service.stopRecording();
  expect([success, data.oggFilePath]).toEqual([true, startResult.data?.oggFilePath]);
  expect(data.audio_time).toBeGreaterThan(0);
  expect(service.state).toMatchObject({ status: "idle", isInterrupted: true });
  expect(await service.stopRecording()).toMatchObject({ success: false, data: { audio_time: 0 } });
});

it("the keyboard doesn't reopen the microphone after another app has interrupted the recording", async () => {
  const { phone, service, exceptions, QVAudioRecorderModule } = await openApp();
  vi.stubGlobal("__IS_KEYBOARD__", true);
  onTestFinished(() => void vi.unstubAllGlobals());
  await service.startRecording();
  phone.settings.update({ microphoneTaken: true });
  await vi.waitFor(() => expect(exceptions).toHaveLength(1));
  phone.settings.update({ microphoneTaken: false });
  // Wait until the simulated recorder has handled both changes. This native call returns only after
  // that.
  await QVAudioRecorderModule.stopRecording();
  expect(service.state).toMatchObject({ status: "idle", isInterrupted: true });
});

it("releases the microphone after each recording in picture-in-picture mode on iOS", async () => {
  const { service, appSettingService, pipControlService, states } = await openApp(
    {},
    withIOSPlatform(loadModules),
  );
  await appSettingService.updateAppSettings({ iosKeepActiveMode: "pictureInPicture" });
  await service.startRecording();
  expect(pipControlService.state.status).toBe("ready");
  await service.stopRecording();
  expect(states).toEqual(["starting", "recording", "idle"]);
  expect(pipControlService.state.status).toBe("ready");
});

it("releases the idle microphone on iOS when the user has dismissed the Live Activity", async () => {
  const { service, dynamicIslandService } = await openApp({}, withIOSPlatform(loadModules));
  const isActive = vi.spyOn(dynamicIslandService, "isActive").mockResolvedValue(false);
  vi.spyOn(dynamicIslandService, "isSupported").mockResolvedValue(true);
  vi.spyOn(dynamicIslandService, "isEnabled").mockResolvedValue(true);
  await service.startRecording();
  await service.keepActiveController.checkDynamicIslandStatus();
  expect(service.state.status).toBe("recording");
  await service.stopRecording();
  isActive.mockResolvedValueOnce(true);
  await service.keepActiveController.checkDynamicIslandStatus();
  expect(service.state.status).toBe("active");
  await service.keepActiveController.checkDynamicIslandStatus();
  expect(service.state.status).toBe("idle");
});

const getLevelEventCount = (phone: TestPhone) =>
  phone.getLogEntries().filter(({ name }) => name === "audio_ripples_data").length;
