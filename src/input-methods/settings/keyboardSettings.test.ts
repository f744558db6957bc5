import { expect, it } from "vitest";
import { keyboardsOf } from "../../../phone/process/keyboardsOf";
import { signedInPhone } from "../../../phone/testing/signedInPhone";

const load = async () => ({
  ...(await import("./clientSettingsActions")),
  ...(await import("./keyboardEntries")),
  ...(await import("./keyboardSettingsService")),
  ...(await import("./keyboardSettingsState")),
  ...(await import("./rebaseKeyboardSettings")),
  ...(await import("../../foundation/storage/sharedStorageService")),
});

async function start() {
  const { phone, server, auth } = await signedInPhone();
  const app = await phone.run("main", load);
  const writes = () => server.control.log().filter(({ path }) => path === WRITE);
  const pending = () =>
    app.sharedStorageService.getItem("clientSettings.pending_write.keyboard_settings");
  const stored = () => server.accounts.keyboardSettings(auth.user_id).settings;
  return { ...app, phone, server, auth, writes, pending, stored };
}

const WRITE = "/user/set_keyboard_settings";
const idsOf = (settings: unknown) =>
  (settings as ReturnType<typeof keyboardsOf> | null)?.enabled_keyboards?.map(({ id }) =>
    id.replace("ime:", ""),
  );

it.each([
  ["de", "de-DE:qwertz"],
  [" de ", "de-DE:qwertz"],
  // Not the Mexican one: that region has texts of its own.
  ["es", "es-ES:qwerty"],
  ["es-MX", "es-MX:qwerty"],
  ["ja", "ja-JP:kana_12key_flick"],
  ["zh-CN", "zh-CN:pinyin_full"],
  ["hr", "hr:qwerty"],
  ["zh-HK", "en-US:qwerty"],
  ["ar-EG", "en-US:qwerty"],
  ["en", "en-US:qwerty"],
  ["locale", "en-US:qwerty"],
  ["", "en-US:qwerty"],
])("somebody who reads %j begins with %s", async (tag, id) => {
  const { getKeyboardEntryByInterfaceLanguage } = await import("./keyboardEntries");
  expect(getKeyboardEntryByInterfaceLanguage(tag).id).toBe(`ime:${id}`);
});

it("gives a new account English and the interface's language, here and on the server", async () => {
  const { stored, ...app } = await start();
  await app.sharedStorageService.setItem("interfaceLanguageTags", ["de"]);
  await app.clientSettingsActions.refreshFromServer();
  const ids = ["voice", "en-US:qwerty", "de-DE:qwertz"];
  expect(idsOf({ enabled_keyboards: app.useKeyboardSettingsState.getState().entries })).toEqual(
    ids,
  );
  expect(idsOf(stored())).toEqual(ids);
  expect(await app.pending()).toBeNull();
});

const [A, B, C] = ["de-DE:qwertz", "fr-FR:azerty", "ru-RU:jcuken"] as const;

it.each([
  { what: "an addition to an unknown base", base: [], edit: [A], server: [B], result: [A, B] },
  { what: "a new order", base: [A, B], edit: [B, A], server: [A, B, C], result: [B, A, C] },
  { what: "a removal", base: [A, B], edit: [A], server: [A, B, C], result: [A, C], out: [B] },
  { what: "a removal made elsewhere too", base: [A], edit: [], server: [], result: [], out: [A] },
  { what: "an addition made elsewhere too", base: [], edit: [A], server: [A], result: [A] },
  { what: "a removal made elsewhere", base: [A], edit: [A], server: [], result: [] },
])("keeps $what on top of newer settings", async ({ base, edit, server, result, out = [] }) => {
  const { rebaseKeyboardSettings } = await import("./rebaseKeyboardSettings");
  const rebased = rebaseKeyboardSettings({
    base: keyboardsOf(base),
    intended: keyboardsOf(edit),
    serverData: keyboardsOf(server),
  });
  expect(idsOf(rebased)).toEqual(["voice", ...result]);
  expect(Object.keys(rebased.opted_out_keyboards ?? {})).toEqual(out.map((id) => `ime:${id}`));
});

it("keeps the keyboards that it can read among what another phone has written", async () => {
  const { clientSettingsActions, keyboardSettingsActions, ...app } = await start();
  const settings = keyboardsOf([A, B]);
  app.server.accounts.setKeyboardSettings(app.auth.user_id, {
    enabled_keyboards: [null, "voice", {}, ...(settings.enabled_keyboards ?? [])],
    opted_out_keyboards: { [`ime:${C}`]: null },
  });
  await clientSettingsActions.refreshFromServer();
  const { entries } = app.useKeyboardSettingsState.getState();
  expect(idsOf({ enabled_keyboards: entries })).toEqual(["voice", A, B]);
  await keyboardSettingsActions.setKeyboards(entries.slice(0, 2), entries);
  await expect.poll(() => idsOf(app.stored())).toEqual(["voice", A]);
});

it("sends an edit three times at most, and the next one takes it along", async () => {
  const { keyboardSettingsService: service, server, auth, writes, stored, pending } = await start();
  server.accounts.setKeyboardSettings(auth.user_id, keyboardsOf([A]));
  server.control.addRule({ path: WRITE, conflict: true, times: 3 });
  const entries = (ids: string[]) => keyboardsOf(ids).enabled_keyboards ?? [];
  await service.setKeyboards(entries([B]), entries([]));
  await expect.poll(writes).toHaveLength(3);
  await expect.poll(pending).toMatchObject({ retryCount: 3 });
  expect(idsOf(stored())).toEqual(["voice", A]);

  await service.setKeyboards(entries([A, C]), entries([A]));
  await expect.poll(pending).toBeNull();
  expect(idsOf(stored())?.toSorted()).toEqual([A, B, C, "voice"].toSorted());
});

it("stores nothing of somebody who has signed out meanwhile", async () => {
  const { clientSettingsActions, server, auth, sharedStorageService } = await start();
  server.accounts.setKeyboardSettings(auth.user_id, keyboardsOf([A]));
  const path = "/user/sync_client_settings";
  server.control.addRule({ path, delay: 200 });
  const refreshed = clientSettingsActions.refreshFromServer();
  await expect.poll(() => server.control.next(path)).toBeNull();
  await clientSettingsActions.clearClientSettings();
  await refreshed;
  expect(await sharedStorageService.getItem("clientSettings.keyboard_settings")).toBeNull();
  expect(await sharedStorageService.getItem("clientSettings.last_sync_at")).toBeNull();
});

it("gives the next person nothing that the last one could not send", async () => {
  const { clientSettingsActions, keyboardSettingsService, phone, server, pending, ...app } =
    await start();
  phone.settings.change({ online: false });
  const { enabled_keyboards = [] } = keyboardsOf([B]);
  await keyboardSettingsService.setKeyboards(enabled_keyboards, []);
  expect(await pending()).toMatchObject({ intendedData: { enabled_keyboards } });

  await clientSettingsActions.clearClientSettings();
  const auth = server.signIn({ email: "grace@example.com" });
  server.accounts.setKeyboardSettings(auth.user_id, keyboardsOf([A]));
  await app.sharedStorageService.setItem("userInfo", { auth: { ...auth } });
  phone.settings.change({ online: true });
  await clientSettingsActions.refreshFromServer();
  expect(await pending()).toBeNull();
  expect(idsOf(server.accounts.keyboardSettings(auth.user_id).settings)).toEqual(["voice", A]);
});
