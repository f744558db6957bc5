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
/** As a sign-in leaves it that the server did not answer. */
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

/** What the keyboard remembers: done is whatever has a name that begins so. */
const createProgressFlags = (completedPrefix: string) =>
  Object.fromEntries(
    ONBOARDING_PROGRESS_FLAGS.map((flag) => [flag, flag.startsWith(completedPrefix)]),
  );

test.each<[string, UserInfo | null, SettingsChange, object, boolean?]>([
  ["who has finished", onboardedUser, {}, FINISHED_SETTINGS],
  ["a newcomer", { created_at: "2027-01-01" }, {}, RESET_SETTINGS],
  ["who has finished on another platform", onboardedOnIOSUser, {}, RESET_SETTINGS],
  [
    "who has not allowed the microphone here",
    onboardedUser,
    { permissions: { microphone: "denied" } },
    LAST_STEP_SETTINGS,
  ],
  [
    "who has not chosen the keyboard here",
    onboardedUser,
    { keyboardActive: false },
    LAST_STEP_SETTINGS,
  ],
  [
    "without an answer, who has finished on this phone",
    userWithoutAccountData,
    {},
    FINISHED_SETTINGS,
    true,
  ],
  ["without an answer, anybody else", userWithoutAccountData, {}, RESET_SETTINGS],
  ["when the answer failed, who has finished on this phone", null, {}, FINISHED_SETTINGS, true],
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
