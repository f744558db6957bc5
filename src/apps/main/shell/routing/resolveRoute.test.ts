import { expect, test } from "vitest";
import type { RootRouteName } from "../navigation/RootStackParams";
import { type RouteConditions, resolveRoute } from "./resolveRoute";

/**
 * Conditions for a user who has completed the onboarding. Each row below lists only the
 * differences.
 */
const ONBOARDED: RouteConditions = {
  isLogin: true,
  settings: { hasAllowPrivate: true, completedOnboardingStep: 9, hasFinishOnboarding: true },
  isKeyboardEnabled: true,
  isMicrophoneEnabled: true,
  isNetworkEnabled: true,
  isSurveySubmitted: true,
  routes: ["Init"],
};
const withSettings = (change: RouteConditions["settings"]) => ({
  settings: { ...ONBOARDED.settings, ...change },
});
const withOpenPages = (...routes: RootRouteName[]) => ({ routes: ["Init" as const, ...routes] });
const unfinishedOnboarding = withSettings({ hasFinishOnboarding: false });
const noMicrophone = { isMicrophoneEnabled: false };

test.each<[string, Partial<RouteConditions>, RootRouteName | undefined]>([
  ["opens Main for a user who has completed the onboarding", {}, "Main"],
  ["stays on Main when the user returns to the app", withOpenPages("Main"), undefined],
  [
    "stays on Settings when the user returns to the app",
    withOpenPages("Main", "Settings"),
    undefined,
  ],
  [
    "stays on Onboarding after the last step, because that screen navigates onwards itself",
    withOpenPages("Onboarding"),
    undefined,
  ],
  [
    "stays on Survey after the last step, because that screen navigates onwards itself",
    withOpenPages("Survey"),
    undefined,
  ],
  ["opens Login for a signed-out user", { isLogin: false }, "Login"],
  [
    "opens NetworkAccess for a signed-out user without network permission",
    { isLogin: false, isNetworkEnabled: false },
    "NetworkAccess",
  ],
  [
    "opens Main for an onboarded user even without network permission",
    { isNetworkEnabled: false },
    "Main",
  ],
  [
    "opens NetworkAccess for a new user without network permission",
    { ...unfinishedOnboarding, isNetworkEnabled: false },
    "NetworkAccess",
  ],
  [
    "opens UpgradeIntro after an upgrade with new features",
    withSettings({ shouldShowUpgradeIntro: true }),
    "UpgradeIntro",
  ],
  [
    "opens Login instead of UpgradeIntro for a signed-out user",
    { ...withSettings({ shouldShowUpgradeIntro: true }), isLogin: false },
    "Login",
  ],
  // Main opens anyway: its Home tab asks for the missing permission.
  ["opens Main for an onboarded user even without microphone permission", noMicrophone, "Main"],
  [
    "opens PermissionAccess for a new user without microphone permission",
    { ...unfinishedOnboarding, ...noMicrophone },
    "PermissionAccess",
  ],
  [
    "opens PermissionAccess for a new user who hasn't enabled the keyboard",
    { ...unfinishedOnboarding, isKeyboardEnabled: false },
    "PermissionAccess",
  ],
  [
    "opens PermissionAccess for a new user who hasn't accepted the privacy notice",
    withSettings({ hasFinishOnboarding: false, hasAllowPrivate: false }),
    "PermissionAccess",
  ],
  [
    "returns to PermissionAccess if a permission is revoked during the onboarding",
    {
      ...unfinishedOnboarding,
      ...noMicrophone,
      ...withOpenPages("Onboarding", "PermissionAccess"),
    },
    "PermissionAccess",
  ],
  [
    "opens Survey after the last onboarding exercise",
    { ...unfinishedOnboarding, isSurveySubmitted: false },
    "Survey",
  ],
  [
    "stays on Survey until the user has submitted it",
    { ...unfinishedOnboarding, isSurveySubmitted: false, ...withOpenPages("Survey") },
    undefined,
  ],
  [
    "opens Onboarding if the user has submitted the survey, but not completed the onboarding",
    unfinishedOnboarding,
    "Onboarding",
  ],
  [
    "stays on TranslationLanguage if an onboarding exercise has opened it",
    { ...unfinishedOnboarding, ...withOpenPages("Onboarding", "TranslationLanguage") },
    undefined,
  ],
  [
    "opens Onboarding if no completed step is stored",
    withSettings({ completedOnboardingStep: 0 }),
    "Onboarding",
  ],
  // `route` is undefined, because PermissionAccess opens the next screen itself.
  [
    "stays on PermissionAccess when the last permission is granted",
    { ...unfinishedOnboarding, ...withOpenPages("PermissionAccess") },
    undefined,
  ],
])("%s", (_, changes, route) => {
  expect(resolveRoute({ ...ONBOARDED, ...changes }).route).toBe(route);
});
