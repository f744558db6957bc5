// @vitest-environment jsdom
import { afterEach, expect, it, vi } from "vitest";
import { MAIN_APP_ID } from "../../../phone/contract";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { renderHook } from "../../../phone/testing/renderHook";
import { signedInPhone } from "../../../phone/testing/signedInPhone";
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

const load = async () => ({
  ...(await import("./voiceActivationService")),
  ...(await import("./useMainAppWatch")),
  ...(await import("../../foundation/darwinEventBusService")),
  ...(await import("../../foundation/storage/sharedStorageService")),
  ...(await import("../../services/voice/dictation")),
});

async function open() {
  const { phone } = await signedInPhone();
  const bus = () => import("../../foundation/darwinEventBusService");
  const main = (await phone.run("main", bus)).darwinEventBusService;
  const pong = main.addListener("onPingMainApp", () => main.emit("onMainAppPong"));
  const app = await phone.run("keyboard", load);
  phone.focusText();
  vi.useFakeTimers({ now: Date.now() });
  return { ...app, phone, endMainApp: pong.remove };
}

const TRANSLATION = VoiceSessionModeEnum.TRANSLATION;
const HOST = { hostAppBundleId: "com.example.notes", hasFullAccess: true };
const START = "talvoran://main/home?action=onStartVoiceRecording&hostAppBundleId=com.example.notes";

it.each<[string, KeyboardInputContext, object, object, string | undefined]>([
  ["without full access", { ...HOST, hasFullAccess: false }, {}, { isUserLogin: true }, undefined],
  [
    "without a target language",
    { ...HOST, voiceSessionMode: TRANSLATION },
    {},
    { isPermissionAccess: true, notice: { kind: "info" } },
    undefined,
  ],
  ["with a closed microphone", HOST, {}, { isJumpApp: true, isEnableAudio: false }, START],
  [
    "with an open one",
    HOST,
    { microphoneRecorderState: { status: "active" } },
    { isJumpApp: false, isEnableAudio: true },
    undefined,
  ],
  [
    "in a small window",
    HOST,
    { mainAppState: { isPIPActive: true } },
    { isEnableAudio: true },
    undefined,
  ],
  [
    "in the main app",
    { ...HOST, hostAppBundleId: MAIN_APP_ID },
    {},
    { isEnableAudio: true },
    undefined,
  ],
])("%s", async (_, context, stored, expected, link) => {
  const app = await open();
  await runTimersUntil(app.sharedStorageService.set(stored));
  const result = await runTimersUntil(app.voiceActivationService.activateVoiceRecorder(context));
  expect(result).toMatchObject(expected);
  const opened = app.phone.log().find(({ name }) => name === "KeyboardServiceModule.openURL");
  expect(opened?.detail).toEqual(link && [link]);
});

it("no longer waits for the text of a main app that the system has ended", async () => {
  const { useMainAppWatch, useDictation, endMainApp } = await open();
  const { RECORDING, IDLE } = VoiceRecorderStatusEnum;
  useDictation.setState({ status: RECORDING, isRemote: true });
  renderHook(useMainAppWatch);
  await advanceTime(10_000);
  expect(useDictation.getState().status).toBe(RECORDING);
  endMainApp();
  await advanceTime(3100);
  expect(useDictation.getState().status).toBe(IDLE);
});
