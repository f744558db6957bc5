// @vitest-environment jsdom
import { expect, it } from "vitest";
import { openSignedInPhone } from "../../../phone/testing/openSignedInPhone";
import { renderHook } from "../../../phone/testing/renderHook";

it("refreshes the user record when the main app starts and whenever it returns to the foreground", async () => {
  const { phone, server, auth } = await openSignedInPhone();
  phone.showApp("main");
  const { useInitUserInfo, useUserInfoState } = await phone.loadInApp(
    "main",
    () => import("./userInfoState"),
  );
  const getLocale = () => useUserInfoState.getState().locale;
  server.accounts.updateUserRecord(auth.user_id, { locale: "fr" });
  renderHook(() => useInitUserInfo(true));
  await expect.poll(getLocale).toBe("fr");

  phone.showApp("notes");
  server.accounts.updateUserRecord(auth.user_id, { locale: "ja" });
  phone.showApp("main");
  await expect.poll(getLocale).toBe("ja");
});

it("when the main app returns to the foreground, it uploads language variants selected offline", async () => {
  const { phone, server, auth } = await openSignedInPhone();
  phone.showApp("main");
  const { useInitUserSettings, useUserSettingsState, userSettingsActions } = await phone.loadInApp(
    "main",
    () => import("./userSettingsState"),
  );
  server.accounts.setOutputLanguages(auth.user_id, { fr: "fr-CA" });
  renderHook(useInitUserSettings);
  await expect.poll(() => useUserSettingsState.getState().outputLanguages.fr).toBe("fr-CA");

  phone.settings.update({ online: false });
  await userSettingsActions.chooseVariant("en", "en-GB");
  phone.showApp("notes");
  phone.settings.update({ online: true });
  phone.showApp("main");
  await expect.poll(() => server.accounts.getOutputLanguages(auth.user_id).en).toBe("en-GB");
});
