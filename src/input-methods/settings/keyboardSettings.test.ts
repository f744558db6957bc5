import { expect, it, vi } from "vitest";
import { keyboardsOf } from "../../../phone/process/keyboardsOf";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { signIn } from "../../../phone/testing/signedInPhone";

const load = async () => ({
  ...(await import("./clientSettingsActions")),
  ...(await import("./keyboardEntries")),
  ...(await import("./keyboardSettingsService")),
  ...(await import("./keyboardSettingsState")),
  ...(await import("./rebaseKeyboardSettings")),
  ...(await import("../../foundation/storage/sharedStorageService")),
  ...(await import("../../services/account/dictionary/userDictionaryService")),
  ...(await import("../../services/api/clientSettings/ClientSettingsService")),
});

async function start() {
  const { phone, server, auth } = await signIn(new FaultyPhone());
  const app = await phone.run("main", load);
  const asked = (path: string) => server.control.log().filter((entry) => entry.path === path);
  const pending = () =>
    app.sharedStorageService.getItem("clientSettings.pending_write.keyboard_settings");
  const stored = () => server.accounts.keyboardSettings(auth.user_id).settings;
  const shown = () => idsOf({ enabled_keyboards: app.useKeyboardSettingsState.getState().entries });
  /** What another phone of the same person sends. */
  const elsewhere = (ids: string[], more = {}) =>
    server.accounts.setKeyboardSettings(auth.user_id, { ...keyboardsOf(ids), ...more });
  /** The person adds this one, or removes it. */
  const toggle = (id: string) => {
    const { entries } = app.useKeyboardSettingsState.getState();
    const [entry] = entriesOf([id]);
    const others = entries.filter((each) => each.id !== entry?.id);
    const isOn = others.length < entries.length;
    return app.keyboardSettingsActions.setKeyboards(
      isOn ? others : [...entries, ...entriesOf([id])],
      entries,
    );
  };
  return { ...app, phone, server, auth, asked, pending, stored, shown, elsewhere, toggle };
}

const WRITE = "/user/set_keyboard_settings";
const SYNC = "/user/sync_client_settings";
const entriesOf = (ids: string[]) => keyboardsOf(ids).enabled_keyboards?.slice(1) ?? [];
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

it("sends an edit three times at most, and the next sync takes it up anew", async () => {
  const { server, elsewhere, toggle, shown, asked, stored, pending, ...app } = await start();
  const { refreshFromServer } = app.clientSettingsActions;
  elsewhere([A]);
  await refreshFromServer();
  server.control.addRule({ path: WRITE, conflict: true, times: 3 });
  elsewhere([A, C]);
  await toggle(B);
  await expect.poll(() => asked(WRITE)).toHaveLength(3);
  expect(idsOf(stored())).toEqual(["voice", A, C]);
  // What another phone has added shows, too.
  await expect.poll(shown).toEqual(["voice", A, B, C]);

  elsewhere([C]);
  await refreshFromServer();
  expect(await pending()).toBeNull();
  expect(idsOf(stored())).toEqual(["voice", B, C]);
  expect(shown()).toEqual(["voice", B, C]);
});

it("shows at once what an edit has brought along from another phone", async () => {
  const { elsewhere, toggle, shown, clientSettingsActions } = await start();
  elsewhere([A]);
  await clientSettingsActions.refreshFromServer();
  elsewhere([A, B]);
  await toggle(C);
  await expect.poll(shown).toEqual(["voice", A, C, B]);
});

it("leaves an answer aside that was made before an edit and comes after it", async () => {
  const { phone, elsewhere, toggle, shown, asked, pending, ...app } = await start();
  const { refreshFromServer } = app.clientSettingsActions;
  elsewhere([A]);
  await refreshFromServer();
  phone.responseDelays = () => [300];
  const refreshed = refreshFromServer();
  await expect.poll(() => asked(SYNC)).toHaveLength(2);
  phone.responseDelays = () => [0];
  await toggle(B);
  await expect.poll(pending).toBeNull();
  await refreshed;
  expect(shown()).toEqual(["voice", A, B]);
});

it("sends nothing after a sign-in until it knows what the account holds", async () => {
  const { server, elsewhere, toggle, shown, asked, stored, ...app } = await start();
  const { refreshFromServer, refreshFromServerOnLogin } = app.clientSettingsActions;
  await app.sharedStorageService.setItem("interfaceLanguageTags", ["de"]);
  elsewhere([B]);
  server.control.addRule({ path: SYNC, status: 500, times: 2 });
  await refreshFromServerOnLogin();
  expect(shown()).toEqual(["voice", "en-US:qwerty", A]);
  await toggle(C);
  await expect.poll(() => asked(SYNC)).toHaveLength(2);
  expect(shown()).toEqual(["voice", "en-US:qwerty", A, C]);
  expect(asked(WRITE)).toEqual([]);

  // The answer to the second sync may still be on its way: this call would join it.
  await refreshFromServer();
  await refreshFromServer();
  expect(shown()?.toSorted()).toEqual([B, C, "voice"].toSorted());
  expect(idsOf(stored())).toEqual(shown());
});

it("does not repeat an edit that the keyboard has sent meanwhile", async () => {
  const { phone, elsewhere, toggle, shown, stored, pending, ...app } = await start();
  const { refreshFromServer } = app.clientSettingsActions;
  elsewhere([A]);
  await refreshFromServer();
  phone.settings.change({ online: false });
  await toggle(B);
  const keyboard = await phone.run("keyboard", async () => ({
    ...(await import("./keyboardSettingsService")),
    ...(await import("../../services/api/clientSettings/ClientSettingsService")),
  }));
  phone.settings.change({ online: true });
  await keyboard.clientSettingsService.syncFromServer();
  expect(idsOf(stored())).toEqual(["voice", A, B]);

  // Somebody has changed their mind on another phone.
  elsewhere([A]);
  await refreshFromServer();
  expect(idsOf(stored())).toEqual(["voice", A]);
  expect(shown()).toEqual(["voice", A]);
});

it("puts a list in order that has a keyboard twice, or as removed too", async () => {
  const { elsewhere, toggle, shown, stored, server, ...app } = await start();
  const optOut = { opted_out_at: "2026-01-01", opt_out_until: "2036-01-01" };
  const { version, settings } = elsewhere([A, A, B], {
    opted_out_keyboards: { [`ime:${B}`]: optOut, "ime:it-IT:qwerty": optOut },
  });
  const known = { updated_at: version, data: settings };
  // Of a category that only later versions know.
  const data = { keyboard_settings: known, themes: { updated_at: "today", data: [1] }, sounds: 5 };
  server.control.addRule({ path: SYNC, status: 200, body: { status: "OK", data } });
  await app.clientSettingsActions.refreshFromServer();
  expect(shown()).toEqual(["voice", A, B]);
  await toggle(C);
  await expect.poll(() => idsOf(stored())).toEqual(["voice", A, B, C]);
  // What another phone has removed stays away, also after an edit here.
  expect(stored()?.opted_out_keyboards).toEqual({ "ime:it-IT:qwerty": optOut });
});

it("waits a minute after a failed sync, unless somebody looks at their keyboards", async () => {
  const { server, asked, clientSettingsActions, clientSettingsService } = await start();
  const request = () => clientSettingsService.checkAndTriggerWeakSync();
  server.control.addRule({ path: SYNC, status: 500, times: 3 });
  for (const _ of [1, 2, 3]) await request();
  expect(asked(SYNC)).toHaveLength(1);
  await clientSettingsActions.refreshFromServer();
  expect(asked(SYNC)).toHaveLength(2);
  const now = vi.spyOn(performance, "now").mockReturnValue(performance.now() + 60_000);
  await request();
  now.mockRestore();
  expect(asked(SYNC)).toHaveLength(3);
});

it("syncs again when the phone's clock was set back since the last time", async () => {
  const { asked, sharedStorageService, ...app } = await start();
  await sharedStorageService.setItem("clientSettings.last_sync_at", Date.now() - 60_000);
  await app.clientSettingsService.checkAndTriggerWeakSync();
  expect(asked(SYNC)).toEqual([]);
  await sharedStorageService.setItem("clientSettings.last_sync_at", Date.now() + 3_600_000);
  // Whatever the app asks the server for leads to it.
  await app.userDictionaryService.getAllWords();
  await expect.poll(() => asked(SYNC)).toHaveLength(1);
});

it("stores nothing of somebody who has signed out meanwhile", async () => {
  const { clientSettingsActions, server, auth, sharedStorageService } = await start();
  server.accounts.setKeyboardSettings(auth.user_id, keyboardsOf([A]));
  server.control.addRule({ path: SYNC, delay: 200 });
  const refreshed = clientSettingsActions.refreshFromServer();
  await expect.poll(() => server.control.next(SYNC)).toBeNull();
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
