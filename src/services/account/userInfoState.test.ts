// @vitest-environment jsdom
import { expect, it } from "vitest";
import { renderHook } from "../../../phone/testing/renderHook";
import { signedInPhone } from "../../../phone/testing/signedInPhone";

it("asks the server at the start and at every return to the main app", async () => {
  const { phone, server, auth } = await signedInPhone();
  phone.show("main");
  const { useInitUserInfo, useUserInfoState } = await phone.run(
    "main",
    () => import("./userInfoState"),
  );
  const language = () => useUserInfoState.getState().locale;
  server.accounts.changeUserRecord(auth.user_id, { locale: "fr" });
  renderHook(() => useInitUserInfo(true));
  await expect.poll(language).toBe("fr");

  phone.show("notes");
  server.accounts.changeUserRecord(auth.user_id, { locale: "ja" });
  phone.show("main");
  await expect.poll(language).toBe("ja");
});

it("sends a variant that was chosen without network at the next return", async () => {
  const { phone, server, auth } = await signedInPhone();
  phone.show("main");
  const { useInitUserSettings, useUserSettingsState, userSettingsActions } = await phone.run(
    "main",
    () => import("./userSettingsState"),
  );
  server.accounts.setOutputLanguages(auth.user_id, { fr: "fr-CA" });
  renderHook(useInitUserSettings);
  await expect.poll(() => useUserSettingsState.getState().outputLanguages.fr).toBe("fr-CA");

  phone.settings.change({ online: false });
  await userSettingsActions.chooseVariant("en", "en-GB");
  phone.show("notes");
  phone.settings.change({ online: true });
  phone.show("main");
  await expect.poll(() => server.accounts.outputLanguages(auth.user_id).en).toBe("en-GB");
});
