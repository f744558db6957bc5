import { expect, test } from "vitest";
import type { SettingsChange } from "../../../../phone/contract";
import { TestPhone } from "../../../../phone/testing/TestPhone";
import { ONBOARDING_PROGRESS_FLAGS } from "../../../foundation/native/stored/AppOnboardingState";
import type { UserInfo } from "../../../foundation/native/stored/UserInfo";

const load = async () => ({
  ...(await import("./onboardingActions")),
  ...(await import("../../../foundation/settings/appSettingsState")),
  ...(await import("../../../foundation/state/appOnboardingState")),
});

const onboardedUser: UserInfo = {
  created_at: "2026-01-01",
  onboarding: { android: { completed: true } },
};
const onboardedOnIOSUser: UserInfo = { ...onboardedUser, onboarding: { ios: { completed: true } } };
/**
 * User record without any data from the server. The app stores it if the server doesn't respond
 * during the sign-in.
 */
const userWithoutAccountData: UserInfo = { user_id: "1", auth: { user_id: "1" } };

const RESET_SETTINGS = {
  hasAllowPrivate: false,
  hasActiveKeyboard: false,
  hasFinishOnboarding: false,
};
const LAST_STEP_SETTINGS = {
  ...RESET_SETTINGS,
  currentOnboardingStep: 9,
  completedOnboardingStep: 8,
};
const FINISHED_SETTINGS = {
  hasAllowPrivate: true,
  hasActiveKeyboard: true,
  hasFinishOnboarding: true,
  currentOnboardingStep: 9,
  completedOnboardingStep: 9,
};

/**
 * Creates the progress flags that the keyboard reads. Only flags whose names start with
 * `completedPrefix` are true.
 */
const createProgressFlags = (completedPrefix: string) =>
  Object.fromEntries(
    ONBOARDING_PROGRESS_FLAGS.map((flag) => [flag, flag.startsWith(completedPrefix)]),
  );

test.each<[string, UserInfo | null, SettingsChange, object, boolean?]>([
  [
    "skips the onboarding for a user who has finished it before",
    onboardedUser,
    {},
    FINISHED_SETTINGS,
  ],
  ["starts the onboarding for a new user", { created_at: "2027-01-01" }, {}, RESET_SETTINGS],
  [
    "starts the onboarding for a user who has finished it only on another platform",
    onboardedOnIOSUser,
    {},
    RESET_SETTINGS,
  ],
  [
    "opens the last onboarding step for a returning user without microphone permission",
    onboardedUser,
    { permissions: { microphone: "denied" } },
    LAST_STEP_SETTINGS,
  ],
  [
    "opens the last onboarding step for a returning user who hasn't selected the keyboard",
    onboardedUser,
    { keyboardActive: false },
    LAST_STEP_SETTINGS,
  ],
  [
    "skips the onboarding if the server doesn't respond, but the user finished it on this device",
    userWithoutAccountData,
    {},
    FINISHED_SETTINGS,
    true,
  ],
  [
    "starts the onboarding if the server doesn't respond and the user never finished it on this device",
    userWithoutAccountData,
    {},
    RESET_SETTINGS,
  ],
  [
    "skips the onboarding if the user record is missing, but the user finished it on this device",
    null,
    {},
    FINISHED_SETTINGS,
    true,
  ],
])("%s", async (_, userInfo, phoneSettings, expected, hasFinishOnboarding = false) => {
  const app = await new TestPhone(phoneSettings).loadInApp("main", load);
  await app.appSettingsActions.updateAppSettings({
    hasFinishOnboarding,
    hasActiveKeyboard: true,
    currentOnboardingStep: 4,
    completedOnboardingStep: 4,
  });
  await app.appOnboardingStateActions.updateAppOnboardingState({
    ...createProgressFlags("has"),
    currentOnboardingStep: 4,
  });
  await app.onboardingActions.resetOnboardingWithUserInfo(userInfo);

  const storedSettings = await app.appSettingsActions.getAppSettings();
  expect({
    hasAllowPrivate: storedSettings.hasAllowPrivate,
    hasActiveKeyboard: storedSettings.hasActiveKeyboard,
    currentOnboardingStep: storedSettings.currentOnboardingStep,
    completedOnboardingStep: storedSettings.completedOnboardingStep,
    hasFinishOnboarding: storedSettings.hasFinishOnboarding,
  }).toEqual(expected);
  expect(app.useAppOnboardingState.getState()).toEqual(createProgressFlags("hasFinishKeyboard"));
});
