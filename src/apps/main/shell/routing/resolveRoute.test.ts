import { expect, test } from "vitest";
import type { RootRouteName } from "../navigation/RootStackParams";
import { type RouteConditions, resolveRoute } from "./resolveRoute";

/** A user who has finished the onboarding. Each row lists the differences. */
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
  ["opens Main after the onboarding", {}, "Main"],
  ["stays on Main when the user returns to the app", withOpenPages("Main"), undefined],
  [
    "stays on a page over the tabs when the user returns to the app",
    withOpenPages("Main", "Settings"),
    undefined,
  ],
  [
    "stays on the last page of the onboarding after its last step",
    withOpenPages("Onboarding"),
    undefined,
  ],
  ["stays on the survey after the last step of the onboarding", withOpenPages("Survey"), undefined],
  ["opens Login for a signed-out user", { isLogin: false }, "Login"],
  [
    "opens NetworkAccess for a signed-out user without a network",
    { isLogin: false, isNetworkEnabled: false },
    "NetworkAccess",
  ],
  [
    "opens Main without a network if the onboarding is finished",
    { isNetworkEnabled: false },
    "Main",
  ],
  [
    "opens NetworkAccess for a new user without a network",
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
  // The Home page asks for the missing permission.
  ["opens Main if the microphone permission is revoked after the onboarding", noMicrophone, "Main"],
  [
    "opens PermissionAccess for a new user without the microphone permission",
    { ...unfinishedOnboarding, ...noMicrophone },
    "PermissionAccess",
  ],
  [
    "opens PermissionAccess until the keyboard is enabled",
    { ...unfinishedOnboarding, isKeyboardEnabled: false },
    "PermissionAccess",
  ],
  [
    "opens PermissionAccess until the user accepts the privacy notice",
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
    "opens Survey after the last exercise",
    { ...unfinishedOnboarding, isSurveySubmitted: false },
    "Survey",
  ],
  [
    "stays on Survey until the user has submitted it",
    { ...unfinishedOnboarding, isSurveySubmitted: false, ...withOpenPages("Survey") },
    undefined,
  ],
  [
    "opens Onboarding if the survey is submitted, but the onboarding isn't finished",
    unfinishedOnboarding,
    "Onboarding",
  ],
  [
    "stays on TranslationLanguage if an exercise has opened it",
    { ...unfinishedOnboarding, ...withOpenPages("Onboarding", "TranslationLanguage") },
    undefined,
  ],
  [
    "opens Onboarding if no completed step is stored",
    withSettings({ completedOnboardingStep: 0 }),
    "Onboarding",
  ],
  // PermissionAccess opens the next page itself.
  [
    "stays on PermissionAccess when the last permission is granted",
    { ...unfinishedOnboarding, ...withOpenPages("PermissionAccess") },
    undefined,
  ],
])("%s", (_, changes, route) => {
  expect(resolveRoute({ ...ONBOARDED, ...changes }).route).toBe(route);
});
