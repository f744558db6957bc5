import { expect, test, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/TestPhone";
import type { AppOnboardingState } from "../native/stored/AppOnboardingState";
import type { StateChange } from "./SharedRecord";

const loadModules = async () => ({
  eventBus: (await import("../darwinEventBusService")).darwinEventBusService,
  sharedStorageService: (await import("../storage/sharedStorageService")).sharedStorageService,
  ...(await import("./appOnboardingState")),
  ...(await import("./mainAppState")),
  ...(await import("./sharedLocalSettings")),
});

async function startApps() {
  const phone = new TestPhone();
  const main = await phone.loadInApp("main", loadModules);
  const keyboard = await phone.loadInApp("keyboard", loadModules);
  const getStoredState = () => main.sharedStorageService.getItem("appOnboardingState");
  return { main, keyboard, getStoredState };
}

test("the keyboard updates its copy of the shared state when it receives the main app's change event", async () => {
  const { main, keyboard } = await startApps();
  keyboard.eventBus.addListener(
    "onMainAppStateUpdate",
    keyboard.mainAppStateActions.syncMainAppState,
  );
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

test("concurrent updates of the shared state don't overwrite each other", async () => {
  const { main, getStoredState } = await startApps();
  const { updateAppOnboardingState } = main.appOnboardingStateActions;
  await Promise.all(
    Array.from({ length: 20 }, () =>
      updateAppOnboardingState(({ currentOnboardingStep = 0 }) => ({
        currentOnboardingStep: currentOnboardingStep + 1,
      })),
    ),
  );
  expect(await getStoredState()).toEqual({ currentOnboardingStep: 20 });
  expect(main.useAppOnboardingState.getState()).toEqual({ currentOnboardingStep: 20 });
});

test("the main app doesn't overwrite flags set by the keyboard when it updates the shared state", async () => {
  const { main, keyboard, getStoredState } = await startApps();
  main.useAppOnboardingState.setState({ hasStartDictation: false, currentOnboardingStep: 2 });
  await keyboard.appOnboardingStateActions.updateAppOnboardingState({ hasStartDictation: true });
  const updatedState = await main.appOnboardingStateActions.updateAppOnboardingState({
    hasFinishDictation: true,
  });
  expect(updatedState).toEqual({
    hasStartDictation: true,
    currentOnboardingStep: 2,
    hasFinishDictation: true,
  });
  expect(await getStoredState()).toEqual(updatedState);
});

test.each<
  [string, StateChange<AppOnboardingState>, StateChange<AppOnboardingState>, AppOnboardingState]
>([
  [
    "each sets a different property",
    { currentOnboardingStep: 3 },
    { hasFinishDictation: true },
    { currentOnboardingStep: 3, hasStartDictation: true, hasFinishDictation: true },
  ],
  [
    "one removes a property and the other sets another",
    ({ currentOnboardingStep: _, ...flags }) => flags,
    { hasFinishDictation: true },
    { hasStartDictation: true, hasFinishDictation: true },
  ],
  [
    "one sets a property to false and the other sets another",
    { hasStartDictation: false },
    { hasFinishDictation: true },
    { currentOnboardingStep: 2, hasStartDictation: false, hasFinishDictation: true },
  ],
])(
  "merges concurrent updates of the shared state by the main app and the keyboard: %s",
  async (_, mainChange, keyboardChange, expectedState) => {
    const { main, keyboard, getStoredState } = await startApps();
    const apps = [main, keyboard];
    const onUpdate = vi.fn();
    for (const { eventBus, appOnboardingStateActions } of apps) {
      eventBus.addListener(
        "onAppOnboardingStateUpdate",
        appOnboardingStateActions.syncAppOnboardingState,
      );
    }
    const initialState = { currentOnboardingStep: 2, hasStartDictation: true };
    await main.appOnboardingStateActions.replaceAppOnboardingState(initialState);
    await vi.waitFor(() => expect(keyboard.useAppOnboardingState.getState()).toEqual(initialState));

    main.eventBus.addListener("onAppOnboardingStateUpdate", onUpdate);
    await Promise.all([
      main.appOnboardingStateActions.updateAppOnboardingState(mainChange),
      keyboard.appOnboardingStateActions.updateAppOnboardingState(keyboardChange),
    ]);
    await vi.waitFor(async () => {
      expect(await getStoredState()).toEqual(expectedState);
      for (const app of apps) expect(app.useAppOnboardingState.getState()).toEqual(expectedState);
    });
    // Three events: one for each change, and one because the overwritten change was applied again.
    await vi.waitFor(() => expect(onUpdate).toHaveBeenCalledTimes(3));

    // Clearing the record must not make either app restore its earlier change.
    await main.appOnboardingStateActions.replaceAppOnboardingState({});
    for (const app of apps) await app.appOnboardingStateActions.syncAppOnboardingState();
    expect(await getStoredState()).toEqual({});
    expect(onUpdate).toHaveBeenCalledTimes(4);
  },
);

test("a flag that the main app has removed isn't restored when the keyboard sets a different flag", async () => {
  const { main, keyboard, getStoredState } = await startApps();
  await main.appOnboardingStateActions.replaceAppOnboardingState({ currentOnboardingStep: 2 });
  await keyboard.appOnboardingStateActions.syncAppOnboardingState();
  await main.appOnboardingStateActions.keepOnlyOnboardingProgress();
  await keyboard.appOnboardingStateActions.updateAppOnboardingState({ hasFinishDictation: true });
  expect(await getStoredState()).toEqual({ hasFinishDictation: true });
});

test("updateMainAppState() merges changes into the state in memory, not into outdated stored state", async () => {
  const { main } = await startApps();
  await main.sharedStorageService.setItem("mainAppState", {
    timestamp: 1,
    status: "active",
    isPIPActive: false,
  });
  main.useMainAppState.setState({ timestamp: 2, status: "background", isPIPActive: false }, true);
  await main.mainAppStateActions.updateMainAppState({ isPIPActive: true });
  const state = { timestamp: 2, status: "background", isPIPActive: true };
  expect(await main.sharedStorageService.getItem("mainAppState")).toEqual(state);
});

test("pending reads and updates don't overwrite the state set by replaceMainAppState()", async () => {
  const { main } = await startApps();
  const { updateMainAppState, replaceMainAppState, syncMainAppState } = main.mainAppStateActions;
  const createState = (status: string) => ({ timestamp: 1, status, isPIPActive: false });
  await replaceMainAppState(createState("active"));

  const pendingCalls = [updateMainAppState({ isPIPActive: true }), syncMainAppState()];
  const displayedStates: unknown[] = [];
  main.useMainAppState.subscribe((state) => displayedStates.push(state));
  const replaceCalls = [replaceMainAppState(createState("background")), replaceMainAppState(null)];
  expect(main.useMainAppState.getState()).toBeNull();

  await Promise.all([...pendingCalls, ...replaceCalls]);
  expect(displayedStates).toEqual([createState("background"), null]);
  expect(await main.sharedStorageService.getItem("mainAppState")).toBeNull();
});

test("doesn't notify store subscribers when an app reads its own change back from storage", async () => {
  const { main } = await startApps();
  const { replaceMainAppState, syncMainAppState } = main.mainAppStateActions;
  await replaceMainAppState({ timestamp: 1, status: "active", isPIPActive: false });
  const onChange = vi.fn();
  main.useMainAppState.subscribe(onChange);
  await syncMainAppState();
  expect(onChange).not.toHaveBeenCalled();
});

test("emits no change event if the shared state can't be saved", async () => {
  const { main, getStoredState } = await startApps();
  const { updateAppOnboardingState } = main.appOnboardingStateActions;
  const onUpdate = vi.fn();
  main.eventBus.addListener("onAppOnboardingStateUpdate", onUpdate);
  vi.spyOn(main.sharedStorageService, "set").mockRejectedValueOnce(new Error("disk full"));
  const failedUpdate = updateAppOnboardingState({ hasStartDictation: true });
  const nextUpdate = updateAppOnboardingState({ hasFinishDictation: true });
  await expect(failedUpdate).rejects.toThrow("disk full");
  await nextUpdate;
  expect(await getStoredState()).toEqual({
    hasStartDictation: true,
    hasFinishDictation: true,
  });
  await vi.waitFor(() => expect(onUpdate).toHaveBeenCalledOnce());
});

test("syncs the haptics setting from the main app to the keyboard", async () => {
  const { main, keyboard } = await startApps();
  const { updateSharedLocalSettings } = main.sharedLocalSettingsActions;
  await updateSharedLocalSettings({ enableInputMethodHaptics: true });
  await keyboard.sharedLocalSettingsActions.syncSharedLocalSettings();
  expect(keyboard.useSharedLocalSettingsState.getState().enableInputMethodHaptics).toBe(true);

  vi.spyOn(main.sharedStorageService, "setItem").mockRejectedValueOnce(new Error("disk full"));
  const failedUpdate = updateSharedLocalSettings({ enableInputMethodHaptics: false });
  await expect(failedUpdate).rejects.toThrow("disk full");
  expect(main.useSharedLocalSettingsState.getState().enableInputMethodHaptics).toBe(true);
});
