import { expect, it, test, vi } from "vitest";
import { openSignedInPhone } from "../../../phone/testing/openSignedInPhone";

const load = async () => ({
  ...(await import("./userInfoService")),
  ...(await import("./userInfoState")),
  ...(await import("../api/rsaCryptoService")),
  ...(await import("../../foundation/settings/appSettingService")),
  ...(await import("../../foundation/darwinEventBusService")),
  ...(await import("../../i18n/translationLanguages")),
});

async function openApp() {
  const { phone, server, auth } = await openSignedInPhone({ locales: ["de-AT"] });
  const app = await phone.loadInApp("main", load);
  const getRequests = () => server.control.getLog().map(({ path, body }) => [path, body]);
  return { ...app, phone, server, auth, getRequests };
}

it("refreshing the user record uploads the interface language if the account has none", async () => {
  const { userInfoService, server, auth, getRequests } = await openApp();
  await userInfoService.setUserInfo({ translation_settings: { target_languages: ["ja"] } });
  const record = await userInfoService.refreshUserInfo();
  expect(record).toMatchObject({
    auth,
    client_user_id: expect.any(String),
    locale: "de",
    translation_settings: { target_languages: [] },
  });
  await expect
    .poll(getRequests)
    .toContainEqual(["/user/update_settings", { "user_info.locale": "de" }]);
  await userInfoService.refreshUserInfo();
  expect(getRequests().filter(([path]) => path === "/user/update_settings")).toHaveLength(1);
  expect(await server.accounts.getUserRecord(auth.user_id)).toMatchObject({ locale: "de" });
});

/** Starts a refresh with a delayed response that contains outdated languages. */
async function startSlowRefresh({ server, userInfoService }: Awaited<ReturnType<typeof openApp>>) {
  const path = "/user/get_user_info";
  const data = { locale: "it", translation_settings: { target_languages: ["it-IT"] } };
  server.control.addRule({ path, delay: 200, status: 200, body: { status: "OK", data } });
  const refreshPromise = userInfoService.refreshUserInfo();
  await expect.poll(() => server.control.peekRule(path)).toBeNull();
  return { refreshed: refreshPromise };
}

it("fetches the new user's record if another user signs in during a refresh", async () => {
  const app = await openApp();
  const { refreshed } = await startSlowRefresh(app);
  const auth = app.server.signIn({ email: "grace@example.com", user: { locale: "fr" } });
  await app.userInfoService.setUserInfo(() => ({ auth: { ...auth } }));
  expect(await refreshed).toMatchObject({ auth, user_id: auth.user_id, locale: "fr" });
});

it.each([
  ["a string", "oops"],
  ["an array", []],
  ["null", null],
  ["an HTML page", undefined],
  ["a string instead of a list of languages", { translation_settings: { target_languages: "de" } }],
])("keeps the stored user record when the server returns %s", async (_, data) => {
  const { userInfoService, server } = await openApp();
  const before = await userInfoService.setUserInfo({ locale: "de" });
  const body = data === undefined ? "<html>" : { status: "OK", data };
  server.control.addRule({ path: "/user/get_user_info", status: 200, body });
  expect(await userInfoService.refreshUserInfo()).toEqual(before);
});

it("skips an invalid field in the server's user record and applies the others", async () => {
  const { userInfoService, server } = await openApp();
  const translation_settings = { target_languages: ["de"] };
  await userInfoService.setUserInfo({ locale: "de", translation_settings });
  const data = { locale: "fr", translation_settings: { target_languages: "ja" }, email: 5 };
  server.control.addRule({
    path: "/user/get_user_info",
    status: 200,
    body: { status: "OK", data },
  });
  const record = await userInfoService.refreshUserInfo();
  expect(record).toMatchObject({ locale: "fr", translation_settings, email: "ada@example.com" });
});

it("encrypts telemetry only if the server's user record contains a public key", async () => {
  const { userInfoService, server, isEncryptedEnvelope, rsaEncryptValue } = await openApp();
  await userInfoService.refreshUserInfo();
  expect(isEncryptedEnvelope(await rsaEncryptValue("Ada"))).toBe(true);
  const body = { status: "OK", data: { locale: "fr" } };
  server.control.addRule({ path: "/user/get_user_info", times: 0, status: 200, body });
  await userInfoService.refreshUserInfo();
  expect(isEncryptedEnvelope(await rsaEncryptValue("Ada"))).toBe(false);
});

it("refreshing the user record doesn't overwrite languages that the user selects in the meantime", async () => {
  const app = await openApp();
  const { refreshed } = await startSlowRefresh(app);
  await app.userInfoService.updateInterfaceLocale("fr");
  await app.userInfoService.updateTranslationLanguage("ja");
  const chosen = { locale: "fr", translation_settings: { target_languages: ["ja"] } };
  expect(await refreshed).toMatchObject(chosen);
  expect(await app.server.accounts.getUserRecord(app.auth.user_id)).toMatchObject(chosen);
});

it("saving a fetched user record doesn't overwrite a language that the user selects at the same moment", async () => {
  const { userInfoService, ...app } = await openApp();
  const { refreshed } = await startSlowRefresh({ userInfoService, ...app });
  vi.spyOn(userInfoService, "getUserInfo").mockImplementationOnce(() => {
    void userInfoService.updateInterfaceLocale("fr");
    return userInfoService.getUserInfo();
  });
  expect(await refreshed).toMatchObject({ locale: "fr" });
});

it("a slow earlier request doesn't overwrite the language that the user selected last", async () => {
  const { userInfoService, server, auth, getRequests } = await openApp();
  const path = "/user/update_settings";
  server.control.addRule({ path, delay: 200 });
  await userInfoService.updateTranslationLanguage("it");
  await expect.poll(() => server.control.peekRule(path)).toBeNull();
  await userInfoService.updateTranslationLanguage("ja");
  await expect.poll(getRequests).toHaveLength(2);
  expect(await server.accounts.getUserRecord(auth.user_id)).toMatchObject({
    translation_settings: { target_languages: ["ja"] },
  });
});

it("concurrent changes to the user record don't overwrite each other", async () => {
  const { userInfoService } = await openApp();
  const codes = Array.from({ length: 20 }, (_, index) => `code${index}`);
  await Promise.all(codes.map((code) => userInfoService.setUserInfo({ [code]: true })));
  const record = await userInfoService.getUserInfo();
  expect(Object.keys(record ?? {})).toEqual(expect.arrayContaining(["auth", ...codes]));
});

it("updates the keyboard's copy of the user record when the main app changes the record", async () => {
  const { phone, userInfoActions, getTranslationLanguages } = await openApp();
  const keyboard = await phone.loadInApp("keyboard", load);
  keyboard.darwinEventBusService.addListener(
    "onUserInfoUpdate",
    keyboard.userInfoActions.getUserInfo,
  );
  await userInfoActions.updateTranslationLanguage("ja");
  await expect
    .poll(() => keyboard.useUserInfoState.getState().translation_settings)
    .toEqual({ target_languages: ["ja"] });
  await expect.poll(async () => (await getTranslationLanguages())[0]?.code).toBe("ja");
  await userInfoActions.clearUserInfo();
  await expect.poll(() => keyboard.useUserInfoState.getState()).toEqual({});
  expect(await keyboard.userInfoService.isLogin()).toBe(false);
});

test.each([
  ["ada@morvex.local", "ada@example.com", true],
  ["ada@morvex.local.example.com", "ada@example.com", false],
  ["ada@example.com", "ada@morvex.local", false],
  [undefined, "ada@morvex.local", false],
])(
  "treats a user with the verified address %s as staff (address in the sign-in link: %s): %s",
  async (email, linkEmail, isStaff) => {
    const { userInfoService, auth } = await openApp();
    const record = { email, auth: { ...auth, email: linkEmail } };
    await userInfoService.setUserInfo({ ...record, created_at: "2026-01-01T00:00:00Z" });
    expect(await userInfoService.isMorvexUser()).toBe(isStaff);
    // Older app versions stored the unverified address from the sign-in link as `email`. Such
    // records have no `created_at`.
    await userInfoService.setUserInfo(() => record);
    expect(await userInfoService.isMorvexUser()).toBe(false);
  },
);

it("the server's user record can't overwrite the stored credentials", async () => {
  const { userInfoService, server, auth } = await openApp();
  const data = { locale: "it", auth: { user_id: "evil", refresh_token: "evil" } };
  const body = { status: "OK", data };
  server.control.addRule({ path: "/user/get_user_info", status: 200, body });
  expect(await userInfoService.refreshUserInfo()).toMatchObject({ auth, locale: "it" });
});

it("stops reporting the completed onboarding once the server has confirmed it", async () => {
  const { userInfoService, appSettingService, getRequests } = await openApp();
  await userInfoService.syncOnboardingStatus();
  expect(getRequests()).toEqual([]);
  await appSettingService.updateAppSettings({ hasFinishOnboarding: true });
  await userInfoService.syncOnboardingStatus();
  const report = ["/user/update_onboarding", { platform: "android", app_version: "0.1.0" }];
  expect(getRequests()).toEqual([report]);
  await userInfoService.refreshUserInfo();
  await userInfoService.syncOnboardingStatus();
  expect(getRequests().filter(([path]) => path === report[0])).toEqual([report]);
  await userInfoService.syncOnboardingStatus(false);
  expect(await userInfoService.getUserInfo()).toMatchObject({
    onboarding: { android: { completed: false } },
  });
});
