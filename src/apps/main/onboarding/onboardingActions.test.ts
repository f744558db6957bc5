import { expect, test } from "vitest";
import type { SettingsChange } from "../../../../phone/contract";
import { TestPhone } from "../../../../phone/testing/phone";
import { PROGRESS_FLAGS } from "../../../foundation/native/stored/AppOnboardingState";
import type { UserInfo } from "../../../foundation/native/stored/UserInfo";

const load = async () => ({
  ...(await import("./onboardingActions")),
  ...(await import("../../../foundation/settings/appSettingsState")),
  ...(await import("../../../foundation/state/appOnboardingState")),
});

const done: UserInfo = { created_at: "2026-01-01", onboarding: { android: { completed: true } } };
const elsewhere: UserInfo = { ...done, onboarding: { ios: { completed: true } } };
/** As a sign-in leaves it that the server did not answer. */
const bare: UserInfo = { user_id: "1", auth: { user_id: "1" } };

const ANEW = { hasAllowPrivate: false, hasActiveKeyboard: false, hasFinishOnboarding: false };
const LAST_PAGE = { ...ANEW, currentOnboardingStep: 9, completedOnboardingStep: 8 };
const FINISHED = {
  hasAllowPrivate: true,
  hasActiveKeyboard: true,
  hasFinishOnboarding: true,
  currentOnboardingStep: 9,
  completedOnboardingStep: 9,
};

/** What the keyboard remembers: done is whatever has a name that begins so. */
const progress = (done: string) =>
  Object.fromEntries(PROGRESS_FLAGS.map((flag) => [flag, flag.startsWith(done)]));

test.each<[string, UserInfo | null, SettingsChange, object, boolean?]>([
  ["who has finished", done, {}, FINISHED],
  ["a newcomer", { created_at: "2027-01-01" }, {}, ANEW],
  ["who has finished on another platform", elsewhere, {}, ANEW],
  [
    "who has not allowed the microphone here",
    done,
    { permissions: { microphone: "denied" } },
    LAST_PAGE,
  ],
  ["who has not chosen the keyboard here", done, { keyboardActive: false }, LAST_PAGE],
  ["without an answer, who has finished on this phone", bare, {}, FINISHED, true],
  ["without an answer, anybody else", bare, {}, ANEW],
  ["when the answer failed, who has finished on this phone", null, {}, FINISHED, true],
])("%s", async (_, userInfo, settings, expected, hasFinishOnboarding = false) => {
  const app = await new TestPhone(settings).run("main", load);
  await app.appSettingsActions.updateAppSettings({
    hasFinishOnboarding,
    hasActiveKeyboard: true,
    currentOnboardingStep: 4,
    completedOnboardingStep: 4,
  });
  await app.appOnboardingStateActions.updateAppOnboardingState({
    ...progress("has"),
    currentOnboardingStep: 4,
  });
  await app.onboardingActions.resetOnboardingWithUserInfo(userInfo);

  const after = await app.appSettingsActions.getAppSettings();
  expect({
    hasAllowPrivate: after.hasAllowPrivate,
    hasActiveKeyboard: after.hasActiveKeyboard,
    currentOnboardingStep: after.currentOnboardingStep,
    completedOnboardingStep: after.completedOnboardingStep,
    hasFinishOnboarding: after.hasFinishOnboarding,
  }).toEqual(expected);
  expect(app.useAppOnboardingState.getState()).toEqual(progress("hasFinishKeyboard"));
});
