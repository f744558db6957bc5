import { expect, test } from "vitest";
import type { InitCheckResult } from "../routing/resolveRoute";
import { getLinkRoutes } from "./getLinkRoutes";
import { parseDeepLink } from "./parseDeepLink";

const ONBOARDED: InitCheckResult = {
  isLogin: true,
  isPermissionEnabled: true,
  isOnboardingCompleted: true,
  isNetworkEnabled: true,
};
const USERS = {
  onboarded: ONBOARDED,
  "starting the app": { ...ONBOARDED, route: "Main" },
  "in the onboarding": { ...ONBOARDED, isOnboardingCompleted: false, route: "Onboarding" },
  "without a permission": { ...ONBOARDED, isPermissionEnabled: false, route: "PermissionAccess" },
  "onboarded, but without a permission": { ...ONBOARDED, isPermissionEnabled: false },
  "signed out": { ...ONBOARDED, isLogin: false, route: "Login" },
} satisfies Record<string, InitCheckResult>;

const signInPath = "login?user_id=1";

test.each<[keyof typeof USERS, string, string, Partial<Parameters<typeof getLinkRoutes>[2]>?]>([
  ["onboarded", "", "Main"],
  ["onboarded", "main/history", "Main/History"],
  ["onboarded", "main/nowhere", ""],
  ["onboarded", "main/home/settings", ""],
  [
    "onboarded",
    "main/home?screen=Debug&action=onStartVoiceRecording&hostAppBundleId=x",
    "Main/Home",
  ],
  ["onboarded", "keyboard-settings", "KeyboardSettings"],
  ["starting the app", "keyboard-settings", "Main KeyboardSettings"],
  // Links can't open these screens, except that staff members can open Debug.
  ["onboarded", "logout", ""],
  ["onboarded", "jump-guide", ""],
  ["onboarded", "onboarding", ""],
  ["onboarded", "survey", ""],
  ["onboarded", "constructor", ""],
  ["onboarded", "debug", ""],
  ["onboarded", "debug", "Debug", { isStaff: true }],
  ["in the onboarding", "settings", "Onboarding"],
  ["in the onboarding", "translation-language", "Onboarding TranslationLanguage"],
  ["without a permission", "translation-language", "PermissionAccess"],
  ["onboarded, but without a permission", "settings", "Main/Home"],
  ["signed out", "settings", "Login"],
  ["signed out", "login", "Login"],
  ["signed out", signInPath, "Login"],
  ["signed out", signInPath, "Login?1", { canSignIn: true }],
  ["onboarded", signInPath, ""],
  ["onboarded", signInPath, "Login?1", { canSignIn: true }],
  ["in the onboarding", signInPath, "Onboarding", { canSignIn: true }],
])(
  "for a user who is %s, the link talvoran://%s opens the screens [%s]",
  (user, link, expectedRoutes, permissions) => {
    const routes = getLinkRoutes(parseDeepLink(`talvoran://${link}`), USERS[user], {
      canSignIn: false,
      isStaff: false,
      ...permissions,
    });
    const formattedRoutes = routes.map(({ name, params = {} }) => {
      if ("screen" in params) return `${name}/${params.screen}`;
      return "user_id" in params ? `${name}?${params.user_id}` : name;
    });
    expect(formattedRoutes.join(" ")).toBe(expectedRoutes);
  },
);
