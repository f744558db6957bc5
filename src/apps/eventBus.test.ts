// @vitest-environment jsdom

import { expect, test, vi } from "vitest";
import { openSignedInPhone } from "../../phone/testing/openSignedInPhone";
import { renderHook } from "../../phone/testing/renderHook";
import { TestPhone } from "../../phone/testing/TestPhone";
import { trackOpenMicrophones } from "../../phone/testing/trackOpenMicrophones";
import type { BusEvent } from "../foundation/darwinEventBusService";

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
  ...(await import("../services/voice/voiceRecorderService")),
});

async function startApps() {
  const phone = new TestPhone();
  const main = await phone.loadInApp("main", loadMain);
  return { phone, main, keyboard: await phone.loadInApp("keyboard", loadKeyboard) };
}

test("each app responds to pings only while its event listeners are mounted", async () => {
  const { main, keyboard } = await startApps();
  const pingKeyboard = () => main.darwinEventBusService.pingApp("keyboard", { timeout: 50 });
  expect(await pingKeyboard()).toEqual({ success: false });
  const eventBusHook = renderHook(keyboard.useInitEventBus);
  expect(await main.darwinEventBusService.pingApp("keyboard")).toEqual({ success: true });
  eventBusHook.unmount();
  expect(await pingKeyboard()).toEqual({ success: false });

  renderHook(main.useInitEventBus);
  expect(await keyboard.darwinEventBusService.pingApp("main")).toEqual({ success: true });
});

test("notifies the keyboard when the main app enters the foreground or background, or is closed", async () => {
  const { phone, main, keyboard } = await startApps();
  await main.sharedStorageService.setItem("appOnboardingState", {
    hasStartDictation: true,
    currentOnboardingStep: 4,
  });
  renderHook(keyboard.useInitEventBus);
  const receivedEvents: string[] = [];
  for (const event of ["onAppDidActive", "onAppDidBackground"] as const) {
    keyboard.darwinEventBusService.addListener(event, () => receivedEvents.push(event));
  }
  const getStatus = () => keyboard.useMainAppState.getState()?.status;

  const mainAppHook = renderHook(main.useInitMainAppState);
  await vi.waitFor(() => expect(getStatus()).toBe("background"));
  // The main app clears a stale `currentOnboardingStep` (from an interrupted onboarding) on launch.
  await vi.waitFor(() =>
    expect(keyboard.useAppOnboardingState.getState()).toEqual({ hasStartDictation: true }),
  );
  phone.showApp("main");
  await vi.waitFor(() => expect(getStatus()).toBe("active"));
  phone.goHome();
  await vi.waitFor(() => expect(getStatus()).toBe("background"));
  expect(receivedEvents).toEqual(["onAppDidBackground", "onAppDidActive", "onAppDidBackground"]);
  mainAppHook.unmount();
  await vi.waitFor(() => expect(keyboard.useMainAppState.getState()).toBeNull());
});

test("the main app can start and cancel recordings in the keyboard only while the keyboard is open", async () => {
  const { phone } = await openSignedInPhone({ computerMicrophone: false });
  const main = await phone.loadInApp("main", loadMain);
  const keyboard = await phone.loadInApp("keyboard", loadKeyboard);
  const getMicrophoneCount = trackOpenMicrophones(phone);
  const emitEvent = async (event: BusEvent) => {
    await main.darwinEventBusService.emit(event);
    // Events arrive in order, so the keyboard has received `event` once it responds to this ping.
    await main.darwinEventBusService.pingApp("keyboard", { timeout: 20 });
  };
  const getStatus = () => keyboard.voiceRecorderService.state.status;
  const eventBusHook = renderHook(keyboard.useInitEventBus);

  await emitEvent("onStartVoiceRecording");
  await vi.waitFor(() => expect([getStatus(), getMicrophoneCount()]).toEqual(["recording", 1]));
  await emitEvent("onCancelVoiceRecording");
  await vi.waitFor(() => expect([getStatus(), getMicrophoneCount()]).toEqual(["idle", 0]));

  await emitEvent("onStartVoiceRecording");
  await vi.waitFor(() => expect(getStatus()).toBe("recording"));
  await emitEvent("onKeyboardDidDisappear");
  await vi.waitFor(() => expect([getStatus(), getMicrophoneCount()]).toEqual(["idle", 0]));

  eventBusHook.unmount();
  await emitEvent("onStartVoiceRecording");
  expect([getStatus(), getMicrophoneCount()]).toEqual(["idle", 0]);
});
