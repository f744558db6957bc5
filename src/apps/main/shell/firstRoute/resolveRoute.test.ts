import { expect, test } from "vitest";
import type { RootRoute } from "../navigation/RootStackParams";
import { type RouteConditions, resolveRoute } from "./resolveRoute";

/** Everything is done: each row says what is missing. */
const DONE: RouteConditions = {
  isLogin: true,
  settings: { hasAllowPrivate: true, completedOnboardingStep: 9, hasFinishOnboarding: true },
  isKeyboardEnabled: true,
  isMicrophoneEnabled: true,
  isNetworkEnabled: true,
  isSurveySubmitted: true,
  routes: ["Init"],
};
const settings = (change: RouteConditions["settings"]) => ({
  settings: { ...DONE.settings, ...change },
});
const open = (...routes: RootRoute[]) => ({ routes: ["Init" as const, ...routes] });
const unfinished = settings({ hasFinishOnboarding: false });
const noMicrophone = { isMicrophoneEnabled: false };

test.each<[string, Partial<RouteConditions>, RootRoute | undefined]>([
  ["all done", {}, "Main"],
  ["all done, and back in the app", open("Main"), undefined],
  ["all done, and a page over the tabs", open("Main", "Settings"), undefined],
  ["done while the last page is open", open("Onboarding"), undefined],
  ["done while the survey is open", open("Survey"), undefined],
  ["signed out", { isLogin: false }, "Login"],
  ["signed out without the network", { isLogin: false, isNetworkEnabled: false }, "NetworkAccess"],
  ["done, without the network", { isNetworkEnabled: false }, "Main"],
  ["a newcomer without the network", { ...unfinished, isNetworkEnabled: false }, "NetworkAccess"],
  ["an upgrade to tell of", settings({ shouldShowUpgradeIntro: true }), "UpgradeIntro"],
  [
    "an upgrade, but signed out",
    { ...settings({ shouldShowUpgradeIntro: true }), isLogin: false },
    "Login",
  ],
  // Home asks for what is missing then.
  ["done, and the microphone was taken away", noMicrophone, "Main"],
  ["a newcomer without the microphone", { ...unfinished, ...noMicrophone }, "PermissionAccess"],
  ["no keyboard yet", { ...unfinished, isKeyboardEnabled: false }, "PermissionAccess"],
  [
    "no consent yet",
    settings({ hasFinishOnboarding: false, hasAllowPrivate: false }),
    "PermissionAccess",
  ],
  [
    "a permission lost in the onboarding, which returns to the same page",
    { ...unfinished, ...noMicrophone, ...open("Onboarding", "PermissionAccess") },
    "PermissionAccess",
  ],
  ["through, but for the survey", { ...unfinished, isSurveySubmitted: false }, "Survey"],
  ["in the survey", { ...unfinished, isSurveySubmitted: false, ...open("Survey") }, undefined],
  ["through, the survey too, but not finished", unfinished, "Onboarding"],
  [
    "choosing a language for an exercise",
    { ...unfinished, ...open("Onboarding", "TranslationLanguage") },
    undefined,
  ],
  ["finished without a step counts as new", settings({ completedOnboardingStep: 0 }), "Onboarding"],
  // That page shows itself out.
  ["the last permission is there", { ...unfinished, ...open("PermissionAccess") }, undefined],
])("%s", (_, missing, route) => {
  expect(resolveRoute({ ...DONE, ...missing }).route).toBe(route);
});
