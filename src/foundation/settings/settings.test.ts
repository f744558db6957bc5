// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { renderHook } from "../../../phone/testing/renderHook";
import { TestPhone } from "../../../phone/testing/TestPhone";
import { migrateAppSettings } from "./migrateAppSettings";

const loadModules = async () => ({
  localStorageService: (await import("../storage/localStorageService")).localStorageService,
  sharedStorageService: (await import("../storage/sharedStorageService")).sharedStorageService,
  ...(await import("./appSettingService")),
  ...(await import("./appSettingsState")),
});

const openMainApp = (storedSettings?: object) => {
  const phone = new TestPhone();
  return phone.loadInApp("main", async () => {
    const { localStorageService } = await import("../storage/localStorageService");
    if (storedSettings) await localStorageService.setItem("app-settings", storedSettings);
    return loadModules();
  });
};

const RELEASE_NOTES_SEEN = { releaseNotesShownVersions: { "1.0.0": true } } as const;
const SETTINGS_WITH_5_MINUTES = {
  settingsVersion: 2,
  audioCloseDelaySeconds: 300_000,
  ...RELEASE_NOTES_SEEN,
};
const ONBOARDING_RESTARTED = { hasFinishOnboarding: false };

test.each([
  {
    description: "keeps the onboarding completed",
    storedSettings: { settingsVersion: 1, completedOnboardingStep: 4, ...RELEASE_NOTES_SEEN },
    expected: {
      completedOnboardingStep: 5,
      hasFinishOnboarding: true,
      websocketMaxQueueSize: 10,
      audioSampleRate: 16000,
      audioBitRate: 16000,
      ...RELEASE_NOTES_SEEN,
    },
  },
  {
    description: "restarts the pre-1.0 onboarding",
    storedSettings: { settingsVersion: 3, hasFinishOnboarding: true, completedOnboardingStep: 6 },
    expected: {
      ...ONBOARDING_RESTARTED,
      hasEverFinishOnboarding: true,
      shouldShowUpgradeIntro: true,
      hasAllowPrivate: false,
    },
  },
  {
    description: "keeps the privacy consent",
    storedSettings: {
      settingsVersion: 3,
      hasFinishPermission: true,
      rewriteOnboardingInputValue: "x",
    },
    expected: {
      ...ONBOARDING_RESTARTED,
      hasEverFinishOnboarding: false,
      shouldShowUpgradeIntro: false,
      hasAllowPrivate: true,
    },
  },
  {
    description: "keeps a 5 min mic timeout",
    storedSettings: SETTINGS_WITH_5_MINUTES,
    expected: SETTINGS_WITH_5_MINUTES,
  },
  {
    description: "changes a 10 min mic timeout to 12 h",
    storedSettings: {
      settingsVersion: 2,
      audioCloseDelaySeconds: 600_000,
      iosKeepTalvoranActiveMode: "pictureInPicture" as const,
      ...RELEASE_NOTES_SEEN,
    },
    expected: {
      audioCloseDelaySeconds: 43_200_000,
      iosKeepActiveMode: "pictureInPicture",
      ...RELEASE_NOTES_SEEN,
    },
  },
])("migrating old settings: $description", ({ storedSettings, expected }) => {
  expect(migrateAppSettings(storedSettings)).toEqual({ ...expected, settingsVersion: 4 });
});

test("migrating old settings in the keyboard doesn't overwrite a concurrent change by the main app", async () => {
  const phone = new FaultyPhone();
  const oldSettings = { settingsVersion: 3, enableBuiltInMic: false };
  await phone.backendModules.call("StorageModule", "set", [
    "local",
    { "app-settings": oldSettings },
  ]);
  const main = await phone.loadInApp("main", loadModules);
  // With this delay, the keyboard reads the old settings, but receives them only after the main app
  // has changed them.
  phone.getFault = () => ({ delayMs: 100 });
  const keyboard = await phone.loadInApp("keyboard", loadModules);
  const settingsPromise = keyboard.appSettingService.getAppSettings();
  phone.getFault = () => ({});
  await main.appSettingService.updateAppSettings({ historyDurationSeconds: 0 });
  expect(await settingsPromise).toMatchObject({ settingsVersion: 4, historyDurationSeconds: -1 });
  expect(await keyboard.appSettingService.getAppSettings()).toMatchObject({
    settingsVersion: 4,
    enableBuiltInMic: false,
    historyDurationSeconds: 0,
    hasFinishOnboarding: false,
  });
});

test("replaces a stored audio format with the one that the server requires", async () => {
  const { appSettingService } = await openMainApp({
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

test("settings can be read and updated again after a storage error", async () => {
  const { appSettingService, localStorageService } = await openMainApp();
  vi.spyOn(localStorageService, "getItem").mockRejectedValueOnce(new Error("disk full"));
  await expect(appSettingService.getAppSettings()).rejects.toThrow("disk full");
  await appSettingService.updateAppSettings({ enableBuiltInMic: false });
  expect(await appSettingService.getAppSettings()).toMatchObject({ enableBuiltInMic: false });
});

test("concurrent settings updates don't overwrite each other", async () => {
  const { appSettingService } = await openMainApp();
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
  const settingsAfterReset = await appSettingService.resetAppSettings();
  expect(settingsAfterReset).toMatchObject({ isRequestNotification: true });
  expect(settingsAfterReset).not.toHaveProperty("isRequestMicrophone");
});

test("the keyboard uses the history retention period that the user selected in the main app", async () => {
  const phone = new TestPhone();
  const main = await phone.loadInApp("main", loadModules);
  const keyboard = await phone.loadInApp("keyboard", loadModules);
  await main.appSettingService.updateAppSettings({ historyDurationSeconds: 0 });
  expect(await keyboard.appSettingService.getAppSettings()).toMatchObject({
    historyDurationSeconds: 0,
  });
});

test("shows the release notes to existing users after an update, but not to new users", async () => {
  const newUserApp = await openMainApp();
  const newUserSettings = await newUserApp.appSettingService.updateAppSettings({
    hasFinishOnboarding: true,
  });
  expect(newUserSettings).toMatchObject({
    releaseNotesShownVersions: { "1.10.0": true },
    hasEverFinishOnboarding: false,
  });

  const returningUserApp = await openMainApp({ settingsVersion: 4, hasEverFinishOnboarding: true });
  const returningUserSettings = await returningUserApp.appSettingService.updateAppSettings({
    hasFinishOnboarding: true,
  });
  expect(returningUserSettings).not.toHaveProperty("releaseNotesShownVersions");
  expect(returningUserSettings.hasEverFinishOnboarding).toBe(false);
});

test("resets the progress of an unfinished onboarding when the main app starts", async () => {
  const { sharedStorageService, useInitAppSettings, useAppSettingsState } = await openMainApp({
    settingsVersion: 4,
    websocketMaxQueueSize: 3,
  });
  await sharedStorageService.setItem("appOnboardingState", {
    hasFinishKeyboardSwipeGuide: true,
    hasStartDictation: true,
    currentOnboardingStep: 2,
  });
  renderHook(useInitAppSettings);
  await vi.waitFor(async () =>
    expect(await sharedStorageService.getItem("appOnboardingState")).toEqual({
      hasFinishKeyboardSwipeGuide: true,
    }),
  );
  expect(useAppSettingsState.getState().websocketMaxQueueSize).toBe(3);
});
