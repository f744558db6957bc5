// @vitest-environment jsdom

import { expect, test, vi } from "vitest";
import { countMicrophones } from "../../phone/testing/countMicrophones";
import { TestPhone } from "../../phone/testing/phone";
import { renderHook } from "../../phone/testing/renderHook";
import { signedInPhone } from "../../phone/testing/signedInPhone";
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
  const main = await phone.run("main", loadMain);
  return { phone, main, keyboard: await phone.run("keyboard", loadKeyboard) };
}

test("an app answers a ping exactly while its listeners are mounted", async () => {
  const { main, keyboard } = await startApps();
  const pingKeyboard = () => main.darwinEventBusService.pingApp("keyboard", { timeout: 50 });
  expect(await pingKeyboard()).toEqual({ success: false });
  const shown = renderHook(keyboard.useInitEventBus);
  expect(await main.darwinEventBusService.pingApp("keyboard")).toEqual({ success: true });
  shown.unmount();
  expect(await pingKeyboard()).toEqual({ success: false });

  renderHook(main.useInitEventBus);
  expect(await keyboard.darwinEventBusService.pingApp("main")).toEqual({ success: true });
});

test("the keyboard follows the main app to the front, behind and out", async () => {
  const { phone, main, keyboard } = await startApps();
  await main.sharedStorageService.setItem("appOnboardingState", {
    hasStartDictation: true,
    currentOnboardingStep: 4,
  });
  renderHook(keyboard.useInitEventBus);
  const heard: string[] = [];
  for (const event of ["onAppDidActive", "onAppDidBackground"] as const) {
    keyboard.darwinEventBusService.addListener(event, () => heard.push(event));
  }
  const status = () => keyboard.useMainAppState.getState()?.status;

  const app = renderHook(main.useInitMainAppState);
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

test("whoever asks on the bus starts, ends and closes the keyboard's microphone while it shows", async () => {
  const { phone } = await signedInPhone({ computerMicrophone: false });
  const main = await phone.run("main", loadMain);
  const keyboard = await phone.run("keyboard", loadKeyboard);
  const microphones = countMicrophones(phone);
  const ask = async (event: BusEvent) => {
    await main.darwinEventBusService.emit(event);
    // It has been heard by then.
    await main.darwinEventBusService.pingApp("keyboard", { timeout: 20 });
  };
  const status = () => keyboard.voiceRecorderService.state.status;
  const shown = renderHook(keyboard.useInitEventBus);

  await ask("onStartVoiceRecording");
  await vi.waitFor(() => expect([status(), microphones()]).toEqual(["recording", 1]));
  await ask("onCancelVoiceRecording");
  await vi.waitFor(() => expect([status(), microphones()]).toEqual(["idle", 0]));

  await ask("onStartVoiceRecording");
  await vi.waitFor(() => expect(status()).toBe("recording"));
  await ask("onKeyboardDidDisappear");
  await vi.waitFor(() => expect([status(), microphones()]).toEqual(["idle", 0]));

  shown.unmount();
  await ask("onStartVoiceRecording");
  expect([status(), microphones()]).toEqual(["idle", 0]);
});
