// @vitest-environment jsdom
import fc from "fast-check";
import { expect, vi } from "vitest";
import { fuzz } from "../../../../../phone/testing/fuzz";
import { openSignedInPhone } from "../../../../../phone/testing/openSignedInPhone";
import type { UserInfo } from "../../../../foundation/native/stored/UserInfo";
import type { FakeNavigationRef } from "../testing/FakeNavigationRef";

const mocks = vi.hoisted(() => ({ navigationRef: {} as FakeNavigationRef }));
vi.mock("../navigation/navigationRef", () => mocks);
vi.mock("../../../../ui/overlays/GlobalActionSheet", () => ({
  GlobalActionSheet: { getState: () => null },
}));

const PATHS = [
  ...["login", "main", "main/home", "main/account", "debug", "settings", "logout", "init"],
  ...["permission-access", "upgrade-intro", "onboarding", "survey", "feedback", "jump-guide"],
  ...["swipe-back", "spotlight-guide", "translation-language", "keyboard-settings", "%2e%2e"],
];
const QUERY_FIELDS = [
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

const pathArbitrary = fc.oneof(
  // Generated more often than other paths, because a malicious web page would use it to sign the
  // user in to an attacker's account.
  fc.constant("login"),
  fc.constantFrom(...PATHS),
  fc.array(fc.constantFrom(...PATHS), { maxLength: 40 }).map((paths) => paths.join("/")),
  fc.string({ unit: "binary" }),
);
const queryArbitrary = fc.oneof(
  fc.shuffledSubarray(QUERY_FIELDS).map((fields) => fields.join("&")),
  fc.string({ unit: "binary" }),
  fc
    .tuple(fc.string({ minLength: 1 }), fc.integer({ min: 1, max: 100_000 }))
    .map(([text, size]) => text.repeat(size).slice(0, size)),
);
const linkArbitrary = fc.record({
  url: fc
    .tuple(pathArbitrary, queryArbitrary)
    .map(([path, query]) => `talvoran://${path}?${query}`),
  isSignedIn: fc.boolean(),
  /**
   * Whether the user's e-mail address is a staff address that the server hasn't confirmed, because
   * it comes from a sign-in link.
   */
  claimsStaff: fc.boolean(),
  isNewUser: fc.boolean(),
});

fuzz(
  "malicious links can't sign the user in or out, start a recording or open the Debug screen",
  { fullRuns: 5000, quickRuns: 200 },
  async () => {
    const { phone } = await openSignedInPhone();
    const { app, FakeNavigationRef } = await phone.loadInApp("main", async () => ({
      app: {
        ...(await import("./handleDeepLinkChange")),
        ...(await import("../../../../foundation/settings/appSettingsState")),
      },
      ...(await import("../testing/FakeNavigationRef")),
    }));
    const callStorage = (operation: string, ...args: unknown[]) =>
      phone.backendModules.call("StorageModule", operation, ["shared", ...args]);
    const { userInfo } = (await callStorage("get", ["userInfo"])) as { userInfo: UserInfo };
    const email = "ada@morvex.local";
    const claimed = { ...userInfo, email, auth: { ...userInfo.auth, email } };

    return fc.asyncProperty(linkArbitrary, async ({ url, isSignedIn, claimsStaff, isNewUser }) => {
      const storedUserInfo = isSignedIn ? (claimsStaff ? claimed : userInfo) : null;
      await callStorage("set", { userInfo: storedUserInfo });
      await app.appSettingsActions.updateAppSettings({
        hasAllowPrivate: true,
        completedOnboardingStep: isNewUser ? 2 : 9,
        hasFinishOnboarding: !isNewUser,
      });
      const navigationRef = new FakeNavigationRef();
      Object.assign(mocks.navigationRef, navigationRef);
      await app.handleDeepLinkChange({ url });

      expect(await callStorage("get", ["userInfo"])).toEqual({ userInfo: storedUserInfo });
      expect(phone.isRecording).toBe(false);
      // No screen may receive the credentials from the malicious link.
      expect(JSON.stringify(navigationRef.routes)).not.toContain("evil");
      const firstPage = !isSignedIn ? "Login" : isNewUser ? "Onboarding" : "Main";
      expect(navigationRef.routeNames[1]).toBe(firstPage);
      expect(navigationRef.routeNames).not.toContain("Debug");
    });
  },
);
