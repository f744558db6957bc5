// @vitest-environment jsdom
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { DEFAULT_SETTINGS } from "../../../../phone/core/Settings";
import { keyboardsOf } from "../../../../phone/process/keyboardsOf";
import { startTalvoranServer } from "../../../../server/startTalvoranServer";
import type { StoredAppSettings } from "../../../foundation/native/stored/AppSettings";
import { oldHistory } from "../../../services/history/testing/oldHistory";
import type { Pages } from "../shell/testing/Pages";
import { NewUser } from "./testing/NewUser";

const pages = vi.hoisted(() => ({ navigationRef: {} as Pages }));
vi.mock("../shell/navigation/navigationRef", () => pages);
vi.mock("../screens/keepActive/showKeepActiveModeSheet", () => ({}));
vi.mock("../../../ui/overlays/GlobalActionSheet", () => ({ GlobalActionSheet: {} }));

afterEach(() => void vi.useRealTimers());

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/** Not one of these is what the app begins with. */
const CHOSEN: StoredAppSettings = {
  historyDurationSeconds: 30 * DAY,
  enableBuiltInMic: false,
  audioCloseDelaySeconds: 5 * MINUTE,
  hasShowNotificationAlert: true,
};
const MODE = { iosKeepActiveMode: "pictureInPicture" } as const;
const OLD_MODE = { iosKeepTalvoranActiveMode: "pictureInPicture" } as const;
const AFTER_1_0 = { releaseNotesShownVersions: { "1.0.0": true } } as const;
const finishedAt = (completedOnboardingStep: number): StoredAppSettings => ({
  hasFinishPermission: true,
  hasFinishOnboarding: true,
  currentOnboardingStep: completedOnboardingStep,
  completedOnboardingStep,
});

const FIRST_PAGE = { page: 1, pageSize: 20, sortKey: "created_at", sortOrder: "desc" } as const;

interface Update {
  what: string;
  /** What the older version has left, beside the choices. */
  old: StoredAppSettings;
  history: number;
  firstPage: string;
  /** What is otherwise than it was chosen, or has another name now. */
  now?: StoredAppSettings;
}

test.each<Update>([
  {
    what: "the first version",
    old: { settingsVersion: undefined, ...finishedAt(4), ...OLD_MODE },
    history: 1,
    firstPage: "UpgradeIntro",
    now: MODE,
  },
  {
    what: "version 1",
    old: { settingsVersion: 1, ...finishedAt(5), ...OLD_MODE },
    history: 1,
    firstPage: "UpgradeIntro",
    now: MODE,
  },
  {
    what: "version 1 that knew 1.0, before the last step was added",
    old: {
      settingsVersion: 1,
      hasFinishPermission: true,
      completedOnboardingStep: 4,
      ...AFTER_1_0,
    },
    history: 2,
    firstPage: "Main",
  },
  {
    what: "version 2",
    old: { settingsVersion: 2, ...finishedAt(5), ...OLD_MODE, ...AFTER_1_0 },
    history: 2,
    firstPage: "Main",
    now: MODE,
  },
  {
    what: "version 2, whose microphone stayed open for ever",
    old: { settingsVersion: 2, ...finishedAt(5), audioCloseDelaySeconds: -1, ...AFTER_1_0 },
    history: 2,
    firstPage: "Main",
    now: { audioCloseDelaySeconds: DAY / 2 },
  },
  {
    what: "version 3, before 1.0",
    old: { settingsVersion: 3, ...finishedAt(5), ...MODE },
    history: 3,
    firstPage: "UpgradeIntro",
    now: MODE,
  },
  {
    what: "version 3, in the middle of the exercises",
    old: { settingsVersion: 3, hasFinishPermission: true, completedOnboardingStep: 2 },
    history: 3,
    firstPage: "Onboarding",
  },
  {
    what: "version 3",
    old: { settingsVersion: 3, ...finishedAt(9), ...MODE, ...AFTER_1_0 },
    history: 3,
    firstPage: "Main",
    now: MODE,
  },
  {
    what: "the present version",
    old: { settingsVersion: 4, ...finishedAt(9), hasAllowPrivate: true, ...MODE, ...AFTER_1_0 },
    history: 4,
    firstPage: "Main",
    now: MODE,
  },
])("from $what people come home by $firstPage, with all they had chosen", async (update) => {
  const { old, history, firstPage, now } = update;
  const server = await startTalvoranServer({ clock: () => Date.now() });
  onTestFinished(() => server.close());
  const newcomer = new NewUser(pages);
  const { phone } = newcomer;
  const store = (values: object) => phone.own.call("StorageModule", "set", ["shared", values]);
  let userId = "";
  await newcomer.start(server, { ...CHOSEN, ...old }, async (id) => {
    userId = id;
    const { permissions, keyboardEnabled, keyboardActive } = DEFAULT_SETTINGS;
    phone.settings.change({ permissions, keyboardEnabled, keyboardActive });
    // The last keyboard was added on a bad line, and never reached the server.
    const [before, after] = [
      keyboardsOf(["de-DE:qwertz"]),
      keyboardsOf(["de-DE:qwertz", "hr:qwerty"]),
    ];
    const { version } = server.accounts.setKeyboardSettings(id, before);
    const unsent = {
      baseData: before,
      intendedData: after,
      localUpdatedAt: version,
      retryCount: 3,
    };
    await store({
      "clientSettings.keyboard_settings": { ...after, updated_at: version },
      "clientSettings.pending_write.keyboard_settings": unsent,
      "clientSettings.last_sync_at": Date.now() - DAY,
      sharedLocalSettings: { enableInputMethodHaptics: true },
      interfaceLanguageTags: ["de"],
    });
    const { file } = await oldHistory(phone, history);
    const row = [id, Date.now() - DAY];
    file
      .prepare(`INSERT INTO VoiceHistoryTable (id, user_id, status, refined_text, created_at)
      VALUES ('yesterday', ?, 'transcript', 'Hello', ?)`)
      .run(row);
    file.close();
  });
  vi.useFakeTimers({
    toFake: ["Date", "performance", "setTimeout", "clearTimeout", "setInterval", "clearInterval"],
  });
  try {
    await newcomer.live(1500);
    expect(newcomer.page).toBe(firstPage);
    for (let taps = 0; newcomer.page !== "Main" && taps < 40; taps++) {
      newcomer.goOn();
      await newcomer.live(1500);
    }
    expect(newcomer.page).toBe("Main");
  } finally {
    newcomer.close();
    vi.useRealTimers();
  }

  const app = await phone.run("keyboard", async () => ({
    ...(await import("../../../foundation/settings/appSettingService")),
    ...(await import("../../../foundation/storage/sharedStorageService")),
    ...(await import("../../../input-methods/settings/keyboardSettingsService")),
    ...(await import("../../../services/history/voiceHistoryService")),
  }));
  expect(await app.appSettingService.getAppSettings()).toMatchObject({ ...CHOSEN, ...now });
  expect(
    await app.sharedStorageService.get(["sharedLocalSettings", "interfaceLanguageTags"]),
  ).toEqual({
    sharedLocalSettings: { enableInputMethodHaptics: true },
    interfaceLanguageTags: ["de"],
  });
  const { enabled_keyboards } = keyboardsOf(["de-DE:qwertz", "hr:qwerty"]);
  expect(await app.keyboardSettingsService.getLatestSnapshot()).toMatchObject({
    enabled_keyboards,
  });
  expect(server.accounts.keyboardSettings(userId).settings).toMatchObject({ enabled_keyboards });
  const { data } = await app.voiceHistoryService.getPaginationHistories(FIRST_PAGE);
  expect(data.map(({ id }) => id)).toEqual(["yesterday"]);
});
