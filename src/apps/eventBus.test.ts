// @vitest-environment jsdom

import { expect, test, vi } from "vitest";
import { mountHook } from "../../phone/testing/mountHook";
import { TestPhone } from "../../phone/testing/phone";
import { MicrophoneRecorderStatusEnum } from "../foundation/native/stored/microphoneEnums";

const loadMain = async () => ({
  ...(await import("./main/shell/startup/useInitEventBus")),
  ...(await import("./main/shell/startup/useInitMainAppState")),
  ...(await import("../foundation/darwinEventBusService")),
  ...(await import("../foundation/state/appOnboardingState")),
  ...(await import("../foundation/storage/sharedStorageService")),
});

const loadKeyboard = async () => ({
  ...(await import("./keyboard/useInitEventBus")),
  ...(await import("../foundation/darwinEventBusService")),
  ...(await import("../foundation/state/appOnboardingState")),
  ...(await import("../foundation/state/mainAppState")),
  ...(await import("../services/audio/microphoneRecorderService")),
  ...(await import("../services/voice/voiceRecorderService")),
});

async function startApps() {
  const phone = new TestPhone();
  const main = await phone.run("main", loadMain);
  return { phone, main, keyboard: await phone.run("keyboard", loadKeyboard) };
}

test("an app answers a ping exactly while its listeners are mounted", async () => {
  const { main, keyboard } = await startApps();
  const pingKeyboard = () => main.darwinEventBusService.pingApp("keyboard", { timeout: 50 });
  expect(await pingKeyboard()).toEqual({ success: false });
  const shown = mountHook(keyboard.useInitEventBus);
  expect(await pingKeyboard()).toEqual({ success: true });
  shown.unmount();
  expect(await pingKeyboard()).toEqual({ success: false });

  mountHook(main.useInitEventBus);
  expect(await keyboard.darwinEventBusService.pingApp("main")).toEqual({ success: true });
});

test("the keyboard follows the main app to the front, behind and out", async () => {
  const { phone, main, keyboard } = await startApps();
  await main.sharedStorageService.setItem("appOnboardingState", {
    hasStartDictation: true,
    currentOnboardingStep: 4,
  });
  mountHook(keyboard.useInitEventBus);
  const heard: string[] = [];
  for (const event of ["onAppDidActive", "onAppDidBackground"] as const) {
    keyboard.darwinEventBusService.addListener(event, () => heard.push(event));
  }
  const status = () => keyboard.useMainAppState.getState()?.status;

  const app = mountHook(main.useInitMainAppState);
  await vi.waitFor(() => expect(status()).toBe("background"));
  // What an onboarding has left behind is gone.
  await vi.waitFor(() =>
    expect(keyboard.useAppOnboardingState.getState()).toEqual({ hasStartDictation: true }),
  );
  phone.show("main");
  await vi.waitFor(() => expect(status()).toBe("active"));
  phone.home();
  await vi.waitFor(() => expect(status()).toBe("background"));
  expect(heard).toEqual(["onAppDidBackground", "onAppDidActive", "onAppDidBackground"]);
  app.unmount();
  await vi.waitFor(() => expect(keyboard.useMainAppState.getState()).toBeNull());
});

const VOICE_STEPS = [
  "startRecording",
  "stopRecording",
  "cancelRecording",
  "enableSending",
  "disableSending",
  "retryProcessing",
];
const MICROPHONE_STEPS = ["stopService", "startSilentDetection", "stopSilentDetection"];
const DICTATING = { audioId: "a1", isInterrupted: false };

test.each([
  { event: "onStartVoiceRecording", steps: ["voice.startRecording"] },
  { event: "onStopVoiceRecording", steps: ["voice.stopRecording"] },
  {
    event: "onStopVoiceRecording",
    state: { status: MicrophoneRecorderStatusEnum.ACTIVE },
    steps: ["voice.stopRecording", "microphone.stopService"],
  },
  {
    event: "onCancelVoiceRecording",
    steps: ["voice.cancelRecording", "microphone.stopService"],
  },
  { event: "onEnableAudioSending", steps: ["voice.enableSending"] },
  { event: "onDisableAudioSending", steps: ["voice.disableSending"] },
  { event: "onRetryAudioProcessing", steps: ["voice.retryProcessing"] },
  { event: "onStartSilentDetection", steps: ["microphone.startSilentDetection"] },
  { event: "onStopSilentDetection", steps: ["microphone.stopSilentDetection"] },
  { event: "onStopMicrophoneService", steps: ["microphone.stopService"] },
  {
    event: "onKeyboardDidDisappear",
    steps: ["voice.cancelRecording", "microphone.stopService"],
  },
  // Another app has the microphone: what was said until then is still sent.
  {
    event: "onKeyboardDidDisappear",
    state: { audioId: "a1", isInterrupted: true },
    steps: ["microphone.stopService"],
  },
  {
    event: "onKeyboardDidDisappear",
    state: { audioId: "", isInterrupted: false },
    steps: ["microphone.stopService"],
  },
] as const)("$event: $steps", async ({ event, steps, ...row }) => {
  const { main, keyboard } = await startApps();
  const { voiceRecorderService: voice, microphoneRecorderService: microphone } = keyboard;
  const state = { ...DICTATING, ...("state" in row && row.state) };
  const { audioId } = state;
  vi.spyOn(voice, "state", "get").mockReturnValue({ ...voice.state, audioId });
  vi.spyOn(microphone, "state", "get").mockReturnValue({ ...microphone.state, ...state });
  const taken: string[] = [];
  const watch = (name: string, service: object, steps: string[]) => {
    const record = (step: string) => [step, async () => void taken.push(`${name}.${step}`)];
    Object.assign(service, Object.fromEntries(steps.map(record)));
  };
  watch("voice", voice, VOICE_STEPS);
  watch("microphone", microphone, MICROPHONE_STEPS);

  const shown = mountHook(keyboard.useInitEventBus);
  await main.darwinEventBusService.emit(event);
  await vi.waitFor(() => expect(taken).toEqual(steps));

  shown.unmount();
  await main.darwinEventBusService.emit(event);
  await main.darwinEventBusService.pingApp("keyboard", { timeout: 20 });
  expect(taken).toEqual(steps);
});
