import { expect, it, vi } from "vitest";
import { openSignedInPhone } from "../../../phone/testing/openSignedInPhone";

const load = async () => ({
  ...(await import("./userInfoState")),
  ...(await import("./userSettingsState")),
  ...(await import("./userSettingsService")),
  ...(await import("../../ui/overlays/GlobalToast")),
});

it("a translation language selected offline is uploaded when the device is back online, even after a restart", async () => {
  const { phone, server, auth } = await openSignedInPhone();
  const getServerSettings = async () =>
    (await server.accounts.getUserRecord(auth.user_id)).translation_settings;
  const chosen = { target_languages: ["ja"] };
  phone.settings.update({ online: false });
  const app = await phone.loadInApp("main", load);
  await app.userInfoActions.updateTranslationLanguage("ja");

  const restarted = await phone.loadInApp("main", load);
  expect(await restarted.userInfoActions.refreshUserInfo()).toMatchObject({
    translation_settings: chosen,
  });
  phone.settings.update({ online: true });
  expect(await restarted.userInfoActions.refreshUserInfo()).toMatchObject({
    translation_settings: chosen,
  });
  expect(await getServerSettings()).toEqual(chosen);

  // The server has accepted the first choice, so a later choice on another device replaces it.
  server.accounts.updateUserRecord(auth.user_id, {
    translation_settings: { target_languages: ["it"] },
  });
  expect(await restarted.userInfoActions.refreshUserInfo()).toMatchObject({
    translation_settings: { target_languages: ["it"] },
  });
});

it.each([
  [
    "discards a selected language if the server rejects it with status 422",
    { status: 422, body: { status: "ERROR" } },
    "it",
  ],
  [
    "discards a selected language if the server responds with status 200 and an error",
    { status: 200, body: { status: "ERROR" } },
    "it",
  ],
  ["keeps a selected language while the server is down", { status: 503 }, "ja"],
  [
    "keeps a selected language if the server responds with status 429 (too many requests)",
    { status: 429 },
    "ja",
  ],
  [
    "keeps a selected language if a captive portal responds instead of the server",
    { status: 200, body: "<html>" },
    "ja",
  ],
  [
    "keeps a selected language if a captive portal responds with status 404",
    { status: 404, body: "<html>" },
    "ja",
  ],
])("%s", async (_, responseRule, target) => {
  const { phone, server, auth } = await openSignedInPhone();
  server.accounts.updateUserRecord(auth.user_id, {
    translation_settings: { target_languages: ["it"] },
    adjust_user_key: "new",
  });
  server.accounts.setOutputLanguages(auth.user_id, { en: "en-GB" });
  for (const path of ["/user/update_settings", "/user/set_dictation_settings"]) {
    server.control.addRule({ path, times: 0, ...responseRule });
  }
  const { userInfoActions, userSettingsActions, GlobalToast } = await phone.loadInApp("main", load);
  const errorToast = vi.spyOn(GlobalToast, "error");
  await userInfoActions.updateTranslationLanguage("ja");
  expect(await userInfoActions.refreshUserInfo()).toMatchObject({
    translation_settings: { target_languages: [target] },
    adjust_user_key: "new",
  });
  // Choosing a translation language doesn't wait for the server, so a rejection shows no error.
  // Choosing a language variant does wait, and shows the error.
  expect(errorToast).not.toHaveBeenCalled();
  await userSettingsActions.chooseVariant("en", "en-US");
  expect(errorToast).toHaveBeenCalledOnce();
  const { outputLanguages } = await userSettingsActions.refreshUserSettings();
  expect(outputLanguages.en).toBe(target === "ja" ? "en-US" : "en-GB");
});

it.each([
  [
    "saves the device's language variant (such as pt-BR) if the account has none",
    {},
    "pt-BR",
    { pt: "pt-BR" },
  ],
  [
    "keeps the account's language variant if it differs from the device's",
    { pt: "pt-PT" },
    "pt_BR",
    { pt: "pt-PT" },
  ],
  [
    "saves the device's language variant if the account has variants only for other languages",
    { en: "en-GB" },
    "pt-BR",
    { en: "en-GB", pt: "pt-BR" },
  ],
  ["saves no language variant if the device's language has none", {}, "de-DE", {}],
])("at sign-in, %s", async (_, serverLanguages, locale, expected) => {
  const { phone, server, auth } = await openSignedInPhone();
  server.accounts.setOutputLanguages(auth.user_id, serverLanguages);
  const { userSettingsActions, DEFAULT_USER_SETTINGS } = await phone.loadInApp("main", load);
  const { outputLanguages } = await userSettingsActions.refreshUserSettings(locale);
  expect(outputLanguages).toEqual({ ...DEFAULT_USER_SETTINGS.outputLanguages, ...expected });
  expect(server.accounts.getOutputLanguages(auth.user_id)).toEqual(expected);
});

it("a stale server response doesn't overwrite a newly selected language variant (such as en-GB)", async () => {
  const { phone, server } = await openSignedInPhone();
  const { userSettingsActions, useUserSettingsState } = await phone.loadInApp("main", load);
  const path = "/user/get_dictation_settings";
  const dictation_settings = { output_language_map: { en: "en-US" } };
  server.control.addRule({
    path,
    delay: 300,
    status: 200,
    body: { status: "OK", data: { dictation_settings } },
  });
  const refreshPromise = userSettingsActions.refreshUserSettings();
  await expect.poll(() => server.control.peekRule(path)).toBeNull();
  const choicePromise = userSettingsActions.chooseVariant("en", "en-GB");
  await expect.poll(() => useUserSettingsState.getState().outputLanguages.en).toBe("en-GB");
  await Promise.all([refreshPromise, choicePromise]);
  expect(useUserSettingsState.getState().outputLanguages.en).toBe("en-GB");
});

it("refreshing the settings doesn't overwrite a language variant that is still being saved", async () => {
  const { phone, server, auth } = await openSignedInPhone();
  const { userSettingsActions, useUserSettingsState } = await phone.loadInApp("main", load);
  await userSettingsActions.refreshUserSettings();
  server.accounts.setOutputLanguages(auth.user_id, { fr: "fr-CA" });
  const path = "/user/set_dictation_settings";
  server.control.addRule({ path, delay: 300 });
  const first = userSettingsActions.chooseVariant("en", "en-GB");
  await expect.poll(() => server.control.peekRule(path)).toBeNull();
  expect(useUserSettingsState.getState().outputLanguages.en).toBe("en-GB");
  await Promise.all([
    first,
    userSettingsActions.refreshUserSettings(),
    userSettingsActions.chooseVariant("zh", "zh-TW"),
  ]);
  const chosen = { en: "en-GB", fr: "fr-CA", zh: "zh-TW" };
  expect(useUserSettingsState.getState().outputLanguages).toMatchObject(chosen);
  expect(server.accounts.getOutputLanguages(auth.user_id)).toMatchObject(chosen);
});

it("a language variant selected offline is uploaded when the device is back online, even after a restart", async () => {
  const { phone, server, auth } = await openSignedInPhone();
  phone.settings.update({ online: false });
  const app = await phone.loadInApp("main", load);
  await app.userSettingsActions.chooseVariant("en", "en-GB");
  phone.settings.update({ online: true });
  const restarted = await phone.loadInApp("main", load);
  const { outputLanguages } = await restarted.userSettingsActions.refreshUserSettings();
  expect(outputLanguages.en).toBe("en-GB");
  expect(server.accounts.getOutputLanguages(auth.user_id)).toEqual(outputLanguages);

  // The server has accepted the first choice, so a later choice on another device replaces it.
  server.accounts.setOutputLanguages(auth.user_id, { ...outputLanguages, en: "en-US" });
  const later = await restarted.userSettingsActions.refreshUserSettings();
  expect(later.outputLanguages.en).toBe("en-US");
});
