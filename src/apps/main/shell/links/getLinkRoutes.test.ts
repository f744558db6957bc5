import { expect, test } from "vitest";
import type { InitCheckResult } from "../firstRoute/resolveRoute";
import { getLinkRoutes } from "./getLinkRoutes";
import { parseDeepLink } from "./parseDeepLink";

const DONE: InitCheckResult = {
  isLogin: true,
  isPermissionEnabled: true,
  isOnboardingCompleted: true,
  isNetworkEnabled: true,
};
const PEOPLE = {
  done: DONE,
  fresh: { ...DONE, route: "Main" },
  learning: { ...DONE, isOnboardingCompleted: false, route: "Onboarding" },
  "without a permission": { ...DONE, isPermissionEnabled: false, route: "PermissionAccess" },
  "done, and has lost a permission": { ...DONE, isPermissionEnabled: false },
  "signed out": { ...DONE, isLogin: false, route: "Login" },
} satisfies Record<string, InitCheckResult>;

const signIn = "login?user_id=1";

test.each<[keyof typeof PEOPLE, string, string, Partial<Parameters<typeof getLinkRoutes>[2]>?]>([
  ["done", "", "Main"],
  ["done", "main/history", "Main/History"],
  ["done", "main/nowhere", ""],
  ["done", "main/home/settings", ""],
  ["done", "main/home?screen=Debug&action=onStartVoiceRecording&hostAppBundleId=x", "Main/Home"],
  ["done", "keyboard-settings", "KeyboardSettings"],
  ["fresh", "keyboard-settings", "Main KeyboardSettings"],
  // These are not for links.
  ["done", "logout", ""],
  ["done", "jump-guide", ""],
  ["done", "onboarding", ""],
  ["done", "survey", ""],
  ["done", "constructor", ""],
  ["done", "debug", ""],
  ["done", "debug", "Debug", { isStaff: true }],
  ["learning", "settings", "Onboarding"],
  ["learning", "translation-language", "Onboarding TranslationLanguage"],
  ["without a permission", "translation-language", "PermissionAccess"],
  ["done, and has lost a permission", "settings", "Main/Home"],
  ["signed out", "settings", "Login"],
  ["signed out", "login", "Login"],
  ["signed out", signIn, "Login"],
  ["signed out", signIn, "Login?1", { canSignIn: true }],
  ["done", signIn, ""],
  ["done", signIn, "Login?1", { canSignIn: true }],
  ["learning", signIn, "Onboarding", { canSignIn: true }],
])("%s: talvoran://%s leads to %s", (who, link, pages, rights) => {
  const moves = getLinkRoutes(parseDeepLink(`talvoran://${link}`), PEOPLE[who], {
    canSignIn: false,
    isStaff: false,
    ...rights,
  });
  const written = moves.map(({ name, params = {} }) => {
    if ("screen" in params) return `${name}/${params.screen}`;
    return "user_id" in params ? `${name}?${params.user_id}` : name;
  });
  expect(written.join(" ")).toBe(pages);
});
