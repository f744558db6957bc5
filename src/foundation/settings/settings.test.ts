// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { TestPhone } from "../../../phone/testing/phone";
import { renderHook } from "../../../phone/testing/renderHook";
import { migrateAppSettings } from "./migrateAppSettings";

const load = async () => ({
  local: (await import("../storage/localStorageService")).localStorageService,
  shared: (await import("../storage/sharedStorageService")).sharedStorageService,
  ...(await import("./appSettingService")),
  ...(await import("./appSettingsState")),
});

const start = (stored?: object) => {
  const phone = new TestPhone();
  return phone.run("main", async () => {
    const { localStorageService } = await import("../storage/localStorageService");
    if (stored) await localStorageService.setItem("app-settings", stored);
    return load();
  });
};

const SEEN = { releaseNotesShownVersions: { "1.0.0": true } } as const;
const KNOWN_5_MINUTES = { settingsVersion: 2, audioCloseDelaySeconds: 300_000, ...SEEN };
const RESTART = { hasFinishOnboarding: false };

test.each([
  {
    what: "a step was added before the last",
    old: { settingsVersion: 1, completedOnboardingStep: 4, ...SEEN },
    now: {
      completedOnboardingStep: 5,
      hasFinishOnboarding: true,
      websocketMaxQueueSize: 10,
      audioSampleRate: 16000,
      audioBitRate: 16000,
      ...SEEN,
    },
  },
  {
    what: "everyone starts anew with 1.0, and who knew the app gets an introduction",
    old: { settingsVersion: 3, hasFinishOnboarding: true, completedOnboardingStep: 6 },
    now: {
      ...RESTART,
      hasEverFinishOnboarding: true,
      shouldShowUpgradeIntro: true,
      hasAllowPrivate: false,
    },
  },
  {
    what: "who had not finished keeps the consent under its new name",
    old: { settingsVersion: 3, hasFinishPermission: true, rewriteOnboardingInputValue: "x" },
    now: {
      ...RESTART,
      hasEverFinishOnboarding: false,
      shouldShowUpgradeIntro: false,
      hasAllowPrivate: true,
    },
  },
  { what: "a chosen delay of 5 minutes stays", old: KNOWN_5_MINUTES, now: KNOWN_5_MINUTES },
  {
    what: "any other delay becomes 12 hours, and a mode moves to its new name",
    old: {
      settingsVersion: 2,
      audioCloseDelaySeconds: 600_000,
      iosKeepTalvoranActiveMode: "pictureInPicture" as const,
      ...SEEN,
    },
    now: { audioCloseDelaySeconds: 43_200_000, iosKeepActiveMode: "pictureInPicture", ...SEEN },
  },
])("migration: $what", ({ old, now }) => {
  expect(migrateAppSettings(old)).toEqual({ ...now, settingsVersion: 4 });
});

test("no app takes back what the other changes in an old record", async () => {
  const phone = new FaultyPhone();
  const old = { settingsVersion: 3, enableBuiltInMic: false };
  await phone.own.call("StorageModule", "set", ["local", { "app-settings": old }]);
  const main = await phone.run("main", load);
  // The keyboard has read the old record, and is slow to hear of it.
  phone.trouble = () => ({ delay: 100 });
  const keyboard = await phone.run("keyboard", load);
  const read = keyboard.appSettingService.getAppSettings();
  phone.trouble = () => ({});
  await main.appSettingService.updateAppSettings({ historyDurationSeconds: 0 });
  expect(await read).toMatchObject({ settingsVersion: 4, historyDurationSeconds: -1 });
  expect(await keyboard.appSettingService.getAppSettings()).toMatchObject({
    settingsVersion: 4,
    enableBuiltInMic: false,
    historyDurationSeconds: 0,
    hasFinishOnboarding: false,
  });
});

test("the audio is what the server expects, whatever is stored", async () => {
  const { appSettingService } = await start({
    settingsVersion: 5,
    audioSampleRate: 48000,
    enableAudioChunkOpus: false,
    hasFinishPermission: true,
    hasAllowPrivate: false,
  });
  const settings = await appSettingService.getAppSettings();
  expect(settings).toMatchObject({
    audioSampleRate: 16000,
    enableAudioChunkOpus: true,
    hasAllowPrivate: true,
  });
  expect(settings).not.toHaveProperty("hasFinishPermission");
});

test("a storage that fails once does not stop the settings", async () => {
  const { appSettingService, local } = await start();
  vi.spyOn(local, "getItem").mockRejectedValueOnce(new Error("disk full"));
  await expect(appSettingService.getAppSettings()).rejects.toThrow("disk full");
  await appSettingService.updateAppSettings({ enableBuiltInMic: false });
  expect(await appSettingService.getAppSettings()).toMatchObject({ enableBuiltInMic: false });
});

test("overlapping updates keep each other's changes", async () => {
  const { appSettingService } = await start();
  await Promise.all([
    appSettingService.updateAppSettings({ isRequestMicrophone: true }),
    appSettingService.updateAppSettings({ isRequestNotification: true }),
    appSettingService.updateAppSettings(({ currentOnboardingStep = 0, ...rest }) => ({
      ...rest,
      currentOnboardingStep: currentOnboardingStep + 1,
    })),
  ]);
  expect(await appSettingService.getAppSettings()).toMatchObject({
    isRequestMicrophone: true,
    isRequestNotification: true,
    currentOnboardingStep: 1,
  });
  const reset = await appSettingService.resetAppSettings();
  expect(reset).toMatchObject({ isRequestNotification: true });
  expect(reset).not.toHaveProperty("isRequestMicrophone");
});

test("the keyboard keeps no history once the main app's settings say so", async () => {
  const phone = new TestPhone();
  const main = await phone.run("main", load);
  const keyboard = await phone.run("keyboard", load);
  await main.appSettingService.updateAppSettings({ historyDurationSeconds: 0 });
  expect(await keyboard.appSettingService.getAppSettings()).toMatchObject({
    historyDurationSeconds: 0,
  });
});

test("release notes are news only to people who knew the app before", async () => {
  const newcomer = await start();
  const first = await newcomer.appSettingService.updateAppSettings({ hasFinishOnboarding: true });
  expect(first).toMatchObject({
    releaseNotesShownVersions: { "1.10.0": true },
    hasEverFinishOnboarding: false,
  });

  const returning = await start({ settingsVersion: 4, hasEverFinishOnboarding: true });
  const again = await returning.appSettingService.updateAppSettings({ hasFinishOnboarding: true });
  expect(again).not.toHaveProperty("releaseNotesShownVersions");
  expect(again.hasEverFinishOnboarding).toBe(false);
});

test("the main app starts the onboarding anew and keeps the keyboard's guides", async () => {
  const { shared, useInitAppSettings, useAppSettingsState } = await start({
    settingsVersion: 4,
    websocketMaxQueueSize: 3,
  });
  await shared.setItem("appOnboardingState", {
    hasFinishKeyboardSwipeGuide: true,
    hasStartDictation: true,
    currentOnboardingStep: 2,
  });
  renderHook(useInitAppSettings);
  await vi.waitFor(async () =>
    expect(await shared.getItem("appOnboardingState")).toEqual({
      hasFinishKeyboardSwipeGuide: true,
    }),
  );
  expect(useAppSettingsState.getState().websocketMaxQueueSize).toBe(3);
});
