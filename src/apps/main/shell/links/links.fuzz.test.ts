// @vitest-environment jsdom
import fc from "fast-check";
import { expect, vi } from "vitest";
import { fuzz } from "../../../../../phone/testing/fuzz";
import { signedInPhone } from "../../../../../phone/testing/signedInPhone";
import type { UserInfo } from "../../../../foundation/native/stored/UserInfo";
import type { Pages } from "../testing/Pages";

const pages = vi.hoisted(() => ({ navigationRef: {} as Pages }));
vi.mock("../navigation/navigationRef", () => pages);
vi.mock("../../../../ui/overlays/GlobalActionSheet", () => ({
  GlobalActionSheet: { getState: () => null },
}));

const PATHS = [
  ...["login", "main", "main/home", "main/account", "debug", "settings", "logout", "init"],
  ...["permission-access", "upgrade-intro", "onboarding", "survey", "feedback", "jump-guide"],
  ...["swipe-back", "spotlight-guide", "translation-language", "keyboard-settings", "%2e%2e"],
];
const FIELDS = [
  "user_id=evil&email=evil%40example.com&access_token=a&refresh_token=b",
  "user_id=evil&email=evil%40morvex.local&access_token=a&refresh_token=b&created_at=2026-01-01",
  "action=onStartVoiceRecording",
  "hostAppBundleId=com.example.notes",
  "hostAppBundleId=",
  "screen=Debug",
  "a=%",
  "=%E0%A4%A",
  "__proto__=1",
];

const path = fc.oneof(
  // By which a web page would get in.
  fc.constant("login"),
  fc.constantFrom(...PATHS),
  fc.array(fc.constantFrom(...PATHS), { maxLength: 40 }).map((all) => all.join("/")),
  fc.string({ unit: "binary" }),
);
const query = fc.oneof(
  fc.shuffledSubarray(FIELDS).map((fields) => fields.join("&")),
  fc.string({ unit: "binary" }),
  fc
    .tuple(fc.string({ minLength: 1 }), fc.integer({ min: 1, max: 100_000 }))
    .map(([text, size]) => text.repeat(size).slice(0, size)),
);
const link = fc.record({
  url: fc.tuple(path, query).map(([path, query]) => `talvoran://${path}?${query}`),
  isSignedIn: fc.boolean(),
  /** By a link with a staff address, while no server answered. */
  claimsStaff: fc.boolean(),
  isNew: fc.boolean(),
});

fuzz("no link changes who is in, listens, or opens Debug", { all: 5000, share: 200 }, async () => {
  const { phone } = await signedInPhone();
  const { app, Pages } = await phone.run("main", async () => ({
    app: {
      ...(await import("./handleDeepLinkChange")),
      ...(await import("../../../../foundation/settings/appSettingsState")),
    },
    ...(await import("../testing/Pages")),
  }));
  const storage = (operation: string, ...args: unknown[]) =>
    phone.own.call("StorageModule", operation, ["shared", ...args]);
  const { userInfo } = (await storage("get", ["userInfo"])) as { userInfo: UserInfo };
  const email = "ada@morvex.local";
  const claimed = { ...userInfo, email, auth: { ...userInfo.auth, email } };

  return fc.asyncProperty(link, async ({ url, isSignedIn, claimsStaff, isNew }) => {
    const before = isSignedIn ? (claimsStaff ? claimed : userInfo) : null;
    await storage("set", { userInfo: before });
    await app.appSettingsActions.updateAppSettings({
      hasAllowPrivate: true,
      completedOnboardingStep: isNew ? 2 : 9,
      hasFinishOnboarding: !isNew,
    });
    const stack = new Pages();
    Object.assign(pages.navigationRef, stack);
    await app.handleDeepLinkChange({ url });

    expect(await storage("get", ["userInfo"])).toEqual({ userInfo: before });
    expect(phone.isRecording).toBe(false);
    // No stranger's credentials wait on a page either.
    expect(JSON.stringify(stack.routes)).not.toContain("evil");
    const first = !isSignedIn ? "Login" : isNew ? "Onboarding" : "Main";
    expect(stack.names[1]).toBe(first);
    expect(stack.names).not.toContain("Debug");
  });
});
