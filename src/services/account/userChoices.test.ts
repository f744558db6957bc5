import { expect, it } from "vitest";
import { signedInPhone } from "../../../phone/testing/signedInPhone";

const load = async () => ({
  ...(await import("./userInfoState")),
  ...(await import("./userSettingsState")),
  ...(await import("./userSettingsService")),
});

it("keeps a language chosen without network, also over a restart, until the server has it", async () => {
  const { phone, server, auth } = await signedInPhone();
  const target = async () => (await server.accounts.userRecord(auth.user_id)).translation_settings;
  const chosen = { target_languages: ["ja"] };
  phone.settings.change({ online: false });
  const app = await phone.run("main", load);
  await app.userInfoActions.updateTranslationLanguage("ja");

  const restarted = await phone.run("main", load);
  expect(await restarted.userInfoActions.refreshUserInfo()).toMatchObject({
    translation_settings: chosen,
  });
  phone.settings.change({ online: true });
  expect(await restarted.userInfoActions.refreshUserInfo()).toMatchObject({
    translation_settings: chosen,
  });
  expect(await target()).toEqual(chosen);

  // Another phone's choice counts from then on.
  server.accounts.changeUserRecord(auth.user_id, {
    translation_settings: { target_languages: ["it"] },
  });
  expect(await restarted.userInfoActions.refreshUserInfo()).toMatchObject({
    translation_settings: { target_languages: ["it"] },
  });
});

it.each([
  ["nothing yet", {}, "pt-BR", { pt: "pt-BR" }],
  ["another variant", { pt: "pt-PT" }, "pt_BR", { pt: "pt-PT" }],
  ["nothing, for a language without variants", {}, "de-DE", {}],
])("a sign-in on a server that knows %s", async (_, known, locale, expected) => {
  const { phone, server, auth } = await signedInPhone();
  server.accounts.setOutputLanguages(auth.user_id, known);
  const { userSettingsActions, DEFAULT_USER_SETTINGS } = await phone.run("main", load);
  const { outputLanguages } = await userSettingsActions.refreshUserSettings(locale);
  expect(outputLanguages).toEqual({ ...DEFAULT_USER_SETTINGS.outputLanguages, ...expected });
  expect(server.accounts.outputLanguages(auth.user_id)).toEqual(expected);
});

it("shows a variant at once, and does not let an older answer take it back", async () => {
  const { phone, server } = await signedInPhone();
  const { userSettingsActions, useUserSettingsState } = await phone.run("main", load);
  const path = "/user/get_dictation_settings";
  const dictation_settings = { output_language_map: { en: "en-US" } };
  server.control.addRule({
    path,
    delay: 300,
    status: 200,
    body: { status: "OK", data: { dictation_settings } },
  });
  const refreshed = userSettingsActions.refreshUserSettings();
  await expect.poll(() => server.control.next(path)).toBeNull();
  const sent = userSettingsActions.updateOutputLanguages({ en: "en-GB" });
  await expect.poll(() => useUserSettingsState.getState().outputLanguages.en).toBe("en-GB");
  await Promise.all([refreshed, sent]);
  expect(useUserSettingsState.getState().outputLanguages.en).toBe("en-GB");
});
