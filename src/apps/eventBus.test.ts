// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { mountHook } from "../../phone/testing/mountHook";
import { TestPhone } from "../../phone/testing/phone";

const loadMain = async () => ({
  ...(await import("./main/useInitEventBus")),
  ...(await import("./main/useInitMainAppState")),
  ...(await import("../foundation/darwinEventBusService")),
  ...(await import("../foundation/state/appOnboardingState")),
  ...(await import("../foundation/storage/sharedStorageService")),
});

const loadKeyboard = async () => ({
  ...(await import("./keyboard/useInitEventBus")),
  ...(await import("../foundation/darwinEventBusService")),
  ...(await import("../foundation/state/appOnboardingState")),
  ...(await import("../foundation/state/mainAppState")),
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
