import { expect, test } from "vitest";
import type { RootRouteName } from "../navigation/RootStackParams";
import { type RouteConditions, resolveRoute } from "./resolveRoute";

/** Everything is done: each row says what is missing. */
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
  ["all done", {}, "Main"],
  ["all done, and back in the app", withOpenPages("Main"), undefined],
  ["all done, and a page over the tabs", withOpenPages("Main", "Settings"), undefined],
  ["done while the last page is open", withOpenPages("Onboarding"), undefined],
  ["done while the survey is open", withOpenPages("Survey"), undefined],
  ["signed out", { isLogin: false }, "Login"],
  ["signed out without the network", { isLogin: false, isNetworkEnabled: false }, "NetworkAccess"],
  ["done, without the network", { isNetworkEnabled: false }, "Main"],
  [
    "a newcomer without the network",
    { ...unfinishedOnboarding, isNetworkEnabled: false },
    "NetworkAccess",
  ],
  ["an upgrade to tell of", withSettings({ shouldShowUpgradeIntro: true }), "UpgradeIntro"],
  [
    "an upgrade, but signed out",
    { ...withSettings({ shouldShowUpgradeIntro: true }), isLogin: false },
    "Login",
  ],
  // Home asks for what is missing then.
  ["done, and the microphone was taken away", noMicrophone, "Main"],
  [
    "a newcomer without the microphone",
    { ...unfinishedOnboarding, ...noMicrophone },
    "PermissionAccess",
  ],
  ["no keyboard yet", { ...unfinishedOnboarding, isKeyboardEnabled: false }, "PermissionAccess"],
  [
    "no consent yet",
    withSettings({ hasFinishOnboarding: false, hasAllowPrivate: false }),
    "PermissionAccess",
  ],
  [
    "a permission lost in the onboarding, which returns to the same page",
    {
      ...unfinishedOnboarding,
      ...noMicrophone,
      ...withOpenPages("Onboarding", "PermissionAccess"),
    },
    "PermissionAccess",
  ],
  ["through, but for the survey", { ...unfinishedOnboarding, isSurveySubmitted: false }, "Survey"],
  [
    "in the survey",
    { ...unfinishedOnboarding, isSurveySubmitted: false, ...withOpenPages("Survey") },
    undefined,
  ],
  ["through, the survey too, but not finished", unfinishedOnboarding, "Onboarding"],
  [
    "choosing a language for an exercise",
    { ...unfinishedOnboarding, ...withOpenPages("Onboarding", "TranslationLanguage") },
    undefined,
  ],
  [
    "finished without a step counts as new",
    withSettings({ completedOnboardingStep: 0 }),
    "Onboarding",
  ],
  // That page shows itself out.
  [
    "the last permission is there",
    { ...unfinishedOnboarding, ...withOpenPages("PermissionAccess") },
    undefined,
  ],
])("%s", (_, changes, route) => {
  expect(resolveRoute({ ...ONBOARDED, ...changes }).route).toBe(route);
});
