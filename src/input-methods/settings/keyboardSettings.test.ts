import { expect, it, vi } from "vitest";
import { createKeyboardSettings } from "../../../phone/process/createKeyboardSettings";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { signInPhone } from "../../../phone/testing/openSignedInPhone";

const loadModules = async () => ({
  ...(await import("./clientSettingsActions")),
  ...(await import("./keyboardEntries")),
  ...(await import("./keyboardSettingsService")),
  ...(await import("./keyboardSettingsState")),
  ...(await import("./rebaseKeyboardSettings")),
  ...(await import("../../foundation/storage/sharedStorageService")),
  ...(await import("../../services/account/dictionary/userDictionaryService")),
  ...(await import("../../services/api/clientSettings/ClientSettingsService")),
});

async function openSignedInApp() {
  const { phone, server, auth } = await signInPhone(new FaultyPhone());
  const app = await phone.loadInApp("main", loadModules);
  const getRequests = (path: string) =>
    server.control.getLog().filter((entry) => entry.path === path);
  const getPendingWrite = () =>
    app.sharedStorageService.getItem("clientSettings.pending_write.keyboard_settings");
  const getServerSettings = () => server.accounts.getKeyboardSettings(auth.user_id).settings;
  const getVisibleIds = () =>
    getKeyboardIds({ enabled_keyboards: app.useKeyboardSettingsState.getState().entries });
  /** Simulates a change on another device by changing the settings on the server. */
  const saveOnOtherPhone = (ids: string[], otherSettings = {}) =>
    server.accounts.setKeyboardSettings(auth.user_id, {
      ...createKeyboardSettings(ids),
      ...otherSettings,
    });
  /** Adds a keyboard to the enabled ones, or removes it, as the main app's keyboard screen does. */
  const toggleKeyboard = (id: string) => {
    const { entries } = app.useKeyboardSettingsState.getState();
    const [entry] = createEntries([id]);
    const otherEntries = entries.filter((enabledEntry) => enabledEntry.id !== entry?.id);
    const isEnabled = otherEntries.length < entries.length;
    return app.keyboardSettingsActions.setKeyboards(
      isEnabled ? otherEntries : [...entries, ...createEntries([id])],
      entries,
    );
  };
  return {
    ...app,
    phone,
    server,
    auth,
    getRequests,
    getPendingWrite,
    getServerSettings,
    getVisibleIds,
    saveOnOtherPhone,
    toggleKeyboard,
  };
}

const WRITE_PATH = "/user/set_keyboard_settings";
const SYNC_PATH = "/user/sync_client_settings";
const createEntries = (ids: string[]) =>
  createKeyboardSettings(ids).enabled_keyboards?.slice(1) ?? [];
const getKeyboardIds = (settings: unknown) =>
  (settings as ReturnType<typeof createKeyboardSettings> | null)?.enabled_keyboards?.map(({ id }) =>
    id.replace("ime:", ""),
  );

it.each([
  ["de", "de-DE:qwertz"],
  [" de ", "de-DE:qwertz"],
  // The Mexican keyboard isn't used, because it belongs to the interface language "es-MX".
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
])("for the interface language %j, the default keyboard is %s", async (tag, id) => {
  const { getKeyboardEntryByInterfaceLanguage } = await import("./keyboardEntries");
  expect(getKeyboardEntryByInterfaceLanguage(tag).id).toBe(`ime:${id}`);
});

it("a new account starts with the English keyboard and the one for the interface language", async () => {
  const { getServerSettings, ...app } = await openSignedInApp();
  await app.sharedStorageService.setItem("interfaceLanguageTags", ["de"]);
  await app.clientSettingsActions.refreshFromServer();
  const ids = ["voice", "en-US:qwerty", "de-DE:qwertz"];
  expect(
    getKeyboardIds({ enabled_keyboards: app.useKeyboardSettingsState.getState().entries }),
  ).toEqual(ids);
  expect(getKeyboardIds(getServerSettings())).toEqual(ids);
  expect(await app.getPendingWrite()).toBeNull();
});

const [A, B, C] = ["de-DE:qwertz", "fr-FR:azerty", "ru-RU:jcuken"] as const;

it.each([
  {
    change: "keeps a keyboard added locally",
    base: [],
    intended: [A],
    server: [B],
    expected: [A, B],
  },
  {
    change: "keeps a locally changed order",
    base: [A, B],
    intended: [B, A],
    server: [A, B, C],
    expected: [B, A, C],
  },
  {
    change: "applies a local removal",
    base: [A, B],
    intended: [A],
    server: [A, B, C],
    expected: [A, C],
    optedOut: [B],
  },
  {
    change: "applies a removal made on both sides",
    base: [A],
    intended: [],
    server: [],
    expected: [],
    optedOut: [A],
  },
  {
    change: "adds no duplicate keyboard",
    base: [],
    intended: [A],
    server: [A],
    expected: [A],
  },
  {
    change: "applies a removal on another device",
    base: [A],
    intended: [A],
    server: [],
    expected: [],
  },
])(
  "merges local keyboard settings with newer ones from the server: $change",
  async ({ base, intended, server, expected, optedOut = [] }) => {
    const { rebaseKeyboardSettings } = await import("./rebaseKeyboardSettings");
    const rebased = rebaseKeyboardSettings({
      base: createKeyboardSettings(base),
      intended: createKeyboardSettings(intended),
      serverData: createKeyboardSettings(server),
    });
    expect(getKeyboardIds(rebased)).toEqual(["voice", ...expected]);
    expect(Object.keys(rebased.opted_out_keyboards ?? {})).toEqual(
      optedOut.map((id) => `ime:${id}`),
    );
  },
);

it("ignores invalid entries in the keyboard list from the server", async () => {
  const { clientSettingsActions, keyboardSettingsActions, ...app } = await openSignedInApp();
  const settings = createKeyboardSettings([A, B]);
  app.server.accounts.setKeyboardSettings(app.auth.user_id, {
    enabled_keyboards: [null, "voice", {}, ...(settings.enabled_keyboards ?? [])],
    opted_out_keyboards: { [`ime:${C}`]: null },
  });
  await clientSettingsActions.refreshFromServer();
  const { entries } = app.useKeyboardSettingsState.getState();
  expect(getKeyboardIds({ enabled_keyboards: entries })).toEqual(["voice", A, B]);
  await keyboardSettingsActions.setKeyboards(entries.slice(0, 2), entries);
  await expect.poll(() => getKeyboardIds(app.getServerSettings())).toEqual(["voice", A]);
});

it("after three version conflicts, doesn't retry uploading a keyboard change until the next sync", async () => {
  const {
    server,
    saveOnOtherPhone,
    toggleKeyboard,
    getVisibleIds,
    getRequests,
    getServerSettings,
    getPendingWrite,
    ...app
  } = await openSignedInApp();
  const { refreshFromServer } = app.clientSettingsActions;
  saveOnOtherPhone([A]);
  await refreshFromServer();
  server.control.addRule({ path: WRITE_PATH, conflict: true, times: 3 });
  saveOnOtherPhone([A, C]);
  await toggleKeyboard(B);
  await expect.poll(() => getRequests(WRITE_PATH)).toHaveLength(3);
  expect(getKeyboardIds(getServerSettings())).toEqual(["voice", A, C]);
  // The app also displays the keyboard that was added on another device.
  await expect.poll(getVisibleIds).toEqual(["voice", A, B, C]);

  saveOnOtherPhone([C]);
  await refreshFromServer();
  expect(await getPendingWrite()).toBeNull();
  expect(getKeyboardIds(getServerSettings())).toEqual(["voice", B, C]);
  expect(getVisibleIds()).toEqual(["voice", B, C]);
});

it("after uploading a keyboard change, also shows keyboards that were added on another device", async () => {
  const { saveOnOtherPhone, toggleKeyboard, getVisibleIds, clientSettingsActions } =
    await openSignedInApp();
  saveOnOtherPhone([A]);
  await clientSettingsActions.refreshFromServer();
  saveOnOtherPhone([A, B]);
  await toggleKeyboard(C);
  await expect.poll(getVisibleIds).toEqual(["voice", A, C, B]);
});

it("a stale sync response doesn't revert a newer keyboard change", async () => {
  const {
    phone,
    saveOnOtherPhone,
    toggleKeyboard,
    getVisibleIds,
    getRequests,
    getPendingWrite,
    ...app
  } = await openSignedInApp();
  const { refreshFromServer } = app.clientSettingsActions;
  saveOnOtherPhone([A]);
  await refreshFromServer();
  phone.getResponseDelays = () => [300];
  const refreshPromise = refreshFromServer();
  await expect.poll(() => getRequests(SYNC_PATH)).toHaveLength(2);
  phone.getResponseDelays = () => [0];
  await toggleKeyboard(B);
  await expect.poll(getPendingWrite).toBeNull();
  await refreshPromise;
  expect(getVisibleIds()).toEqual(["voice", A, B]);
});

it("after sign-in, uploads no keyboard changes until the account's settings have been loaded", async () => {
  const {
    server,
    saveOnOtherPhone,
    toggleKeyboard,
    getVisibleIds,
    getRequests,
    getServerSettings,
    ...app
  } = await openSignedInApp();
  const { refreshFromServer, refreshFromServerOnLogin } = app.clientSettingsActions;
  await app.sharedStorageService.setItem("interfaceLanguageTags", ["de"]);
  saveOnOtherPhone([B]);
  server.control.addRule({ path: SYNC_PATH, status: 500, times: 2 });
  await refreshFromServerOnLogin();
  expect(getVisibleIds()).toEqual(["voice", "en-US:qwerty", A]);
  await toggleKeyboard(C);
  await expect.poll(() => getRequests(SYNC_PATH)).toHaveLength(2);
  expect(getVisibleIds()).toEqual(["voice", "en-US:qwerty", A, C]);
  expect(getRequests(WRITE_PATH)).toEqual([]);

  // Two calls are needed: if the second sync is still in flight, the first call only waits for its
  // response.
  await refreshFromServer();
  await refreshFromServer();
  expect(getVisibleIds()?.toSorted()).toEqual([B, C, "voice"].toSorted());
  expect(getKeyboardIds(getServerSettings())).toEqual(getVisibleIds());
});

it("the main app doesn't repeat a settings upload that the keyboard app has already completed", async () => {
  const {
    phone,
    saveOnOtherPhone,
    toggleKeyboard,
    getVisibleIds,
    getServerSettings,
    getPendingWrite,
    ...app
  } = await openSignedInApp();
  const { refreshFromServer } = app.clientSettingsActions;
  saveOnOtherPhone([A]);
  await refreshFromServer();
  phone.settings.update({ online: false });
  await toggleKeyboard(B);
  const keyboard = await phone.loadInApp("keyboard", async () => ({
    ...(await import("./keyboardSettingsService")),
    ...(await import("../../services/api/clientSettings/ClientSettingsService")),
  }));
  phone.settings.update({ online: true });
  await keyboard.clientSettingsService.syncFromServer();
  expect(getKeyboardIds(getServerSettings())).toEqual(["voice", A, B]);

  // The user removes this keyboard again, on another device.
  saveOnOtherPhone([A]);
  await refreshFromServer();
  expect(getKeyboardIds(getServerSettings())).toEqual(["voice", A]);
  expect(getVisibleIds()).toEqual(["voice", A]);
});

it("removes duplicate keyboards from the server's settings", async () => {
  const { saveOnOtherPhone, toggleKeyboard, getVisibleIds, getServerSettings, server, ...app } =
    await openSignedInApp();
  const optOut = { opted_out_at: "2026-01-01", opt_out_until: "2036-01-01" };
  const { version, settings } = saveOnOtherPhone([A, A, B], {
    opted_out_keyboards: { [`ime:${B}`]: optOut, "ime:it-IT:qwerty": optOut },
  });
  const keyboardCategory = { updated_at: version, data: settings };
  // Includes unknown categories, as a later version of the app might have stored.
  const data = {
    keyboard_settings: keyboardCategory,
    themes: { updated_at: "today", data: [1] },
    sounds: 5,
  };
  server.control.addRule({ path: SYNC_PATH, status: 200, body: { status: "OK", data } });
  await app.clientSettingsActions.refreshFromServer();
  expect(getVisibleIds()).toEqual(["voice", A, B]);
  await toggleKeyboard(C);
  await expect.poll(() => getKeyboardIds(getServerSettings())).toEqual(["voice", A, B, C]);
  // The edit must preserve the list of keyboards that the user has removed on another device.
  expect(getServerSettings()?.opted_out_keyboards).toEqual({ "ime:it-IT:qwerty": optOut });
});

it("after a failed settings sync, waits a minute before the next automatic sync", async () => {
  const { server, getRequests, clientSettingsActions, clientSettingsService } =
    await openSignedInApp();
  const triggerSync = () => clientSettingsService.checkAndTriggerWeakSync();
  server.control.addRule({ path: SYNC_PATH, status: 500, times: 3 });
  for (const _ of [1, 2, 3]) await triggerSync();
  expect(getRequests(SYNC_PATH)).toHaveLength(1);
  await clientSettingsActions.refreshFromServer();
  expect(getRequests(SYNC_PATH)).toHaveLength(2);
  const nowSpy = vi.spyOn(performance, "now").mockReturnValue(performance.now() + 60_000);
  await triggerSync();
  nowSpy.mockRestore();
  expect(getRequests(SYNC_PATH)).toHaveLength(3);
});

it("syncs the keyboard settings even if the device's clock was set back after the last sync", async () => {
  const { getRequests, sharedStorageService, ...app } = await openSignedInApp();
  await sharedStorageService.setItem("clientSettings.last_sync_at", Date.now() - 60_000);
  await app.clientSettingsService.checkAndTriggerWeakSync();
  expect(getRequests(SYNC_PATH)).toEqual([]);
  await sharedStorageService.setItem("clientSettings.last_sync_at", Date.now() + 3_600_000);
  // Any other successful request to the server also triggers a settings sync if one is due.
  await app.userDictionaryService.getAllWords();
  await expect.poll(() => getRequests(SYNC_PATH)).toHaveLength(1);
});

it("discards keyboard settings from a response that arrives after sign-out", async () => {
  const { clientSettingsActions, server, auth, sharedStorageService } = await openSignedInApp();
  server.accounts.setKeyboardSettings(auth.user_id, createKeyboardSettings([A]));
  server.control.addRule({ path: SYNC_PATH, delay: 200 });
  const refreshPromise = clientSettingsActions.refreshFromServer();
  await expect.poll(() => server.control.peekRule(SYNC_PATH)).toBeNull();
  await clientSettingsActions.clearClientSettings();
  await refreshPromise;
  expect(await sharedStorageService.getItem("clientSettings.keyboard_settings")).toBeNull();
  expect(await sharedStorageService.getItem("clientSettings.last_sync_at")).toBeNull();
});

it("doesn't upload a signed-out user's pending keyboard changes to another user's account", async () => {
  const { clientSettingsActions, keyboardSettingsService, phone, server, getPendingWrite, ...app } =
    await openSignedInApp();
  phone.settings.update({ online: false });
  const { enabled_keyboards = [] } = createKeyboardSettings([B]);
  await keyboardSettingsService.setKeyboards(enabled_keyboards, []);
  expect(await getPendingWrite()).toMatchObject({ intendedData: { enabled_keyboards } });

  await clientSettingsActions.clearClientSettings();
  const auth = server.signIn({ email: "grace@example.com" });
  server.accounts.setKeyboardSettings(auth.user_id, createKeyboardSettings([A]));
  await app.sharedStorageService.setItem("userInfo", { auth: { ...auth } });
  phone.settings.update({ online: true });
  await clientSettingsActions.refreshFromServer();
  expect(await getPendingWrite()).toBeNull();
  expect(getKeyboardIds(server.accounts.getKeyboardSettings(auth.user_id).settings)).toEqual([
    "voice",
    A,
  ]);
});
