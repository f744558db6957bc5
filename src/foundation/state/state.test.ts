import { expect, test, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/phone";
import type { AppOnboardingState } from "../native/stored/AppOnboardingState";
import type { Change } from "./SharedRecord";

const load = async () => ({
  bus: (await import("../darwinEventBusService")).darwinEventBusService,
  shared: (await import("../storage/sharedStorageService")).sharedStorageService,
  ...(await import("./appOnboardingState")),
  ...(await import("./mainAppState")),
  ...(await import("./sharedLocalSettings")),
});

async function startApps() {
  const phone = new TestPhone();
  const main = await phone.run("main", load);
  const keyboard = await phone.run("keyboard", load);
  const stored = () => main.shared.getItem("appOnboardingState");
  return { main, keyboard, stored };
}

test("a record updated in one app is read in the other on its event", async () => {
  const { main, keyboard } = await startApps();
  keyboard.bus.addListener("onMainAppStateUpdate", keyboard.mainAppStateActions.syncMainAppState);
  const state = { timestamp: 1, status: "active", isPIPActive: false };
  await main.mainAppStateActions.replaceMainAppState(state);
  await vi.waitFor(() => expect(keyboard.useMainAppState.getState()).toEqual(state));
  await main.mainAppStateActions.updateMainAppState({ status: "background" });
  await vi.waitFor(() =>
    expect(keyboard.useMainAppState.getState()).toEqual({ ...state, status: "background" }),
  );
  await main.mainAppStateActions.replaceMainAppState(null);
  await vi.waitFor(() => expect(keyboard.useMainAppState.getState()).toBeNull());
});

test("twenty overlapping updates of one record all survive", async () => {
  const { main, stored } = await startApps();
  const { updateAppOnboardingState } = main.appOnboardingStateActions;
  await Promise.all(
    Array.from({ length: 20 }, () =>
      updateAppOnboardingState(({ currentOnboardingStep = 0 }) => ({
        currentOnboardingStep: currentOnboardingStep + 1,
      })),
    ),
  );
  expect(await stored()).toEqual({ currentOnboardingStep: 20 });
  expect(main.useAppOnboardingState.getState()).toEqual({ currentOnboardingStep: 20 });
});

test("flags that the keyboard has set outlast an update of a main app that never saw them", async () => {
  const { main, keyboard, stored } = await startApps();
  main.useAppOnboardingState.setState({ hasStartDictation: false, currentOnboardingStep: 2 });
  await keyboard.appOnboardingStateActions.updateAppOnboardingState({ hasStartDictation: true });
  const updated = await main.appOnboardingStateActions.updateAppOnboardingState({
    hasFinishDictation: true,
  });
  expect(updated).toEqual({
    hasStartDictation: true,
    currentOnboardingStep: 2,
    hasFinishDictation: true,
  });
  expect(await stored()).toEqual(updated);
});

test.each<[string, Change<AppOnboardingState>, Change<AppOnboardingState>, AppOnboardingState]>([
  [
    "each set another member",
    { currentOnboardingStep: 3 },
    { hasFinishDictation: true },
    { currentOnboardingStep: 3, hasStartDictation: true, hasFinishDictation: true },
  ],
  [
    "one removes a member and the other sets one",
    ({ currentOnboardingStep: _, ...flags }) => flags,
    { hasFinishDictation: true },
    { hasStartDictation: true, hasFinishDictation: true },
  ],
  [
    "one resets a member and the other sets one",
    { hasStartDictation: false },
    { hasFinishDictation: true },
    { currentOnboardingStep: 2, hasStartDictation: false, hasFinishDictation: true },
  ],
])("both apps' changes survive when %s at the same time", async (_, ofMain, ofKeyboard, both) => {
  const { main, keyboard, stored } = await startApps();
  const apps = [main, keyboard];
  const events = vi.fn();
  for (const { bus, appOnboardingStateActions } of apps) {
    bus.addListener("onAppOnboardingStateUpdate", appOnboardingStateActions.syncAppOnboardingState);
  }
  const before = { currentOnboardingStep: 2, hasStartDictation: true };
  await main.appOnboardingStateActions.replaceAppOnboardingState(before);
  await vi.waitFor(() => expect(keyboard.useAppOnboardingState.getState()).toEqual(before));

  main.bus.addListener("onAppOnboardingStateUpdate", events);
  await Promise.all([
    main.appOnboardingStateActions.updateAppOnboardingState(ofMain),
    keyboard.appOnboardingStateActions.updateAppOnboardingState(ofKeyboard),
  ]);
  await vi.waitFor(async () => {
    expect(await stored()).toEqual(both);
    for (const app of apps) expect(app.useAppOnboardingState.getState()).toEqual(both);
  });
  // Two changes, and the one that was made again.
  await vi.waitFor(() => expect(events).toHaveBeenCalledTimes(3));

  // A later change counts, whatever the other app has written before.
  await main.appOnboardingStateActions.replaceAppOnboardingState({});
  for (const app of apps) await app.appOnboardingStateActions.syncAppOnboardingState();
  expect(await stored()).toEqual({});
  expect(events).toHaveBeenCalledTimes(4);
});

test("what the main app has removed doesn't return with a keyboard's change", async () => {
  const { main, keyboard, stored } = await startApps();
  await main.appOnboardingStateActions.replaceAppOnboardingState({ currentOnboardingStep: 2 });
  await keyboard.appOnboardingStateActions.syncAppOnboardingState();
  await main.appOnboardingStateActions.keepOnboardingProgress();
  await keyboard.appOnboardingStateActions.updateAppOnboardingState({ hasFinishDictation: true });
  expect(await stored()).toEqual({ hasFinishDictation: true });
});

test("the main app knows its own state better than the storage", async () => {
  const { main } = await startApps();
  await main.shared.setItem("mainAppState", { timestamp: 1, status: "active", isPIPActive: false });
  main.useMainAppState.setState({ timestamp: 2, status: "background", isPIPActive: false }, true);
  await main.mainAppStateActions.updateMainAppState({ isPIPActive: true });
  const state = { timestamp: 2, status: "background", isPIPActive: true };
  expect(await main.shared.getItem("mainAppState")).toEqual(state);
});

test("a replaced record shows at once and stays, whatever was still under way", async () => {
  const { main } = await startApps();
  const { updateMainAppState, replaceMainAppState, syncMainAppState } = main.mainAppStateActions;
  const state = (status: string) => ({ timestamp: 1, status, isPIPActive: false });
  await replaceMainAppState(state("active"));

  const earlier = [updateMainAppState({ isPIPActive: true }), syncMainAppState()];
  const shown: unknown[] = [];
  main.useMainAppState.subscribe((now) => shown.push(now));
  const last = [replaceMainAppState(state("background")), replaceMainAppState(null)];
  expect(main.useMainAppState.getState()).toBeNull();

  await Promise.all([...earlier, ...last]);
  expect(shown).toEqual([state("background"), null]);
  expect(await main.shared.getItem("mainAppState")).toBeNull();
});

test("a writer that hears of its own change draws nothing anew", async () => {
  const { main } = await startApps();
  const { replaceMainAppState, syncMainAppState } = main.mainAppStateActions;
  await replaceMainAppState({ timestamp: 1, status: "active", isPIPActive: false });
  const changed = vi.fn();
  main.useMainAppState.subscribe(changed);
  await syncMainAppState();
  expect(changed).not.toHaveBeenCalled();
});

test("a failed write reaches the caller, posts nothing and holds up nobody", async () => {
  const { main, stored } = await startApps();
  const { updateAppOnboardingState } = main.appOnboardingStateActions;
  const heard = vi.fn();
  main.bus.addListener("onAppOnboardingStateUpdate", heard);
  vi.spyOn(main.shared, "set").mockRejectedValueOnce(new Error("disk full"));
  const failed = updateAppOnboardingState({ hasStartDictation: true });
  const next = updateAppOnboardingState({ hasFinishDictation: true });
  await expect(failed).rejects.toThrow("disk full");
  await next;
  expect(await stored()).toEqual({
    hasStartDictation: true,
    hasFinishDictation: true,
  });
  await vi.waitFor(() => expect(heard).toHaveBeenCalledOnce());
});

test("the keyboard obeys a switch of the main app, which shows what is stored", async () => {
  const { main, keyboard } = await startApps();
  const { updateSharedLocalSettings } = main.sharedLocalSettingsActions;
  await updateSharedLocalSettings({ enableInputMethodHaptics: true });
  await keyboard.sharedLocalSettingsActions.syncSharedLocalSettings();
  expect(keyboard.useSharedLocalSettingsState.getState().enableInputMethodHaptics).toBe(true);

  vi.spyOn(main.shared, "setItem").mockRejectedValueOnce(new Error("disk full"));
  const failed = updateSharedLocalSettings({ enableInputMethodHaptics: false });
  await expect(failed).rejects.toThrow("disk full");
  expect(main.useSharedLocalSettingsState.getState().enableInputMethodHaptics).toBe(true);
});
