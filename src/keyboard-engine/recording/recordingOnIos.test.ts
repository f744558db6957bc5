// @vitest-environment jsdom
import { afterEach, expect, it, vi } from "vitest";
import { MAIN_APP_ID } from "../../../phone/contract";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { openSignedInPhone } from "../../../phone/testing/openSignedInPhone";
import { renderHook } from "../../../phone/testing/renderHook";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";

vi.mock("../../foundation/platformConstants", async (original) => ({
  ...(await original<object>()),
  IS_IOS: true,
  IS_ANDROID: false,
}));
afterEach(() => void vi.useRealTimers());

const loadModules = async () => ({
  ...(await import("./voiceActivationService")),
  ...(await import("./useMainAppHealthCheck")),
  ...(await import("../../foundation/darwinEventBusService")),
  ...(await import("../../foundation/storage/sharedStorageService")),
  ...(await import("../../services/voice/dictation")),
});

async function openKeyboard() {
  const { phone } = await openSignedInPhone();
  const loadEventBus = () => import("../../foundation/darwinEventBusService");
  const mainAppEventBus = (await phone.loadInApp("main", loadEventBus)).darwinEventBusService;
  const pingSubscription = mainAppEventBus.addListener("onPingMainApp", () =>
    mainAppEventBus.emit("onMainAppPong"),
  );
  const app = await phone.loadInApp("keyboard", loadModules);
  phone.focusTextField();
  vi.useFakeTimers({ now: Date.now() });
  return { ...app, phone, endMainApp: pingSubscription.remove };
}

const TRANSLATION = VoiceSessionModeEnum.TRANSLATION;
const HOST_CONTEXT = { hostAppBundleId: "com.example.notes", hasFullAccess: true };
const START_RECORDING_URL =
  "talvoran://main/home?action=onStartVoiceRecording&hostAppBundleId=com.example.notes";

it.each<[string, KeyboardInputContext, object, object, string | undefined]>([
  [
    "shows a notice when the keyboard has no full access",
    { ...HOST_CONTEXT, hasFullAccess: false },
    {},
    { isUserLogin: true },
    undefined,
  ],
  [
    "shows a notice when a translation has no target language",
    { ...HOST_CONTEXT, voiceSessionMode: TRANSLATION },
    {},
    { isPermissionAccess: true, notice: { kind: "info" } },
    undefined,
  ],
  [
    "opens the main app to start recording if the main app isn't keeping the microphone open",
    HOST_CONTEXT,
    {},
    { isJumpApp: true, isEnableAudio: false },
    START_RECORDING_URL,
  ],
  [
    "starts recording without opening the main app if the main app is keeping the microphone open",
    HOST_CONTEXT,
    { microphoneRecorderState: { status: "active" } },
    { isJumpApp: false, isEnableAudio: true },
    undefined,
  ],
  [
    "starts recording without opening the main app if the main app is in picture-in-picture mode",
    HOST_CONTEXT,
    { mainAppState: { isPIPActive: true } },
    { isEnableAudio: true },
    undefined,
  ],
  [
    "starts recording immediately if the user dictates into the main app itself",
    { ...HOST_CONTEXT, hostAppBundleId: MAIN_APP_ID },
    {},
    { isEnableAudio: true },
    undefined,
  ],
])("on iOS, %s", async (_, context, storedValues, expected, expectedUrl) => {
  const app = await openKeyboard();
  await runTimersUntil(app.sharedStorageService.set(storedValues));
  const result = await runTimersUntil(app.voiceActivationService.activateVoiceRecorder(context));
  expect(result).toMatchObject(expected);
  const openUrlCall = app.phone
    .getLogEntries()
    .find(({ name }) => name === "KeyboardServiceModule.openURL");
  expect(openUrlCall?.detail).toEqual(expectedUrl && [expectedUrl]);
});

it("the keyboard discards a dictation when iOS terminates the main app during the recording", async () => {
  const { useMainAppHealthCheck, useDictation, endMainApp } = await openKeyboard();
  const { RECORDING, IDLE } = VoiceRecorderStatusEnum;
  useDictation.setState({ status: RECORDING, isRemote: true });
  renderHook(useMainAppHealthCheck);
  await advanceTime(10_000);
  expect(useDictation.getState().status).toBe(RECORDING);
  endMainApp();
  await advanceTime(3100);
  expect(useDictation.getState().status).toBe(IDLE);
});
