// @vitest-environment jsdom
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { DEFAULT_SETTINGS } from "../../../../phone/core/SettingsStore";
import { createKeyboardSettings } from "../../../../phone/process/createKeyboardSettings";
import { startTalvoranServer } from "../../../../server/startTalvoranServer";
import type { StoredAppSettings } from "../../../foundation/native/stored/AppSettings";
import { createOldDatabase } from "../../../services/history/testing/createOldDatabase";
import type { FakeNavigationRef } from "../shell/testing/FakeNavigationRef";
import { NewUser } from "./testing/NewUser";

const mocks = vi.hoisted(() => ({ navigationRef: {} as FakeNavigationRef }));
vi.mock("../shell/navigation/navigationRef", () => mocks);
vi.mock("../screens/keepActive/showKeepActiveModeSheet", () => ({}));
vi.mock("../../../ui/overlays/GlobalActionSheet", () => ({ GlobalActionSheet: {} }));

afterEach(() => void vi.useRealTimers());

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

/** Non-default settings that an update must preserve. */
const CUSTOM_SETTINGS: StoredAppSettings = {
  historyDurationSeconds: 30 * DAY_MS,
  enableBuiltInMic: false,
  audioCloseDelaySeconds: 5 * MINUTE_MS,
  hasShowNotificationAlert: true,
};
const KEEP_ACTIVE_MODE = { iosKeepActiveMode: "pictureInPicture" } as const;
const OLD_KEEP_ACTIVE_MODE = { iosKeepTalvoranActiveMode: "pictureInPicture" } as const;
const SAW_RELEASE_NOTES_1_0 = { releaseNotesShownVersions: { "1.0.0": true } } as const;
const createFinishedOnboarding = (completedOnboardingStep: number): StoredAppSettings => ({
  hasFinishPermission: true,
  hasFinishOnboarding: true,
  currentOnboardingStep: completedOnboardingStep,
  completedOnboardingStep,
});

const FIRST_HISTORY_PAGE = {
  page: 1,
  pageSize: 20,
  sortKey: "created_at",
  sortOrder: "desc",
} as const;

interface UpdateCase {
  oldVersion: string;
  /** Settings that the old version has stored in addition to `CUSTOM_SETTINGS`. */
  oldSettings: StoredAppSettings;
  historyVersion: number;
  firstPage: string;
  /** Expected settings after the update that are missing in `CUSTOM_SETTINGS` or differ from it. */
  changedSettings?: StoredAppSettings;
}

test.each<UpdateCase>([
  {
    oldVersion: "the first version",
    oldSettings: {
      settingsVersion: undefined,
      ...createFinishedOnboarding(4),
      ...OLD_KEEP_ACTIVE_MODE,
    },
    historyVersion: 1,
    firstPage: "UpgradeIntro",
    changedSettings: KEEP_ACTIVE_MODE,
  },
  {
    oldVersion: "settings version 1",
    oldSettings: { settingsVersion: 1, ...createFinishedOnboarding(5), ...OLD_KEEP_ACTIVE_MODE },
    historyVersion: 1,
    firstPage: "UpgradeIntro",
    changedSettings: KEEP_ACTIVE_MODE,
  },
  {
    oldVersion: "settings version 1 with all 4 onboarding steps completed",
    oldSettings: {
      settingsVersion: 1,
      hasFinishPermission: true,
      completedOnboardingStep: 4,
      ...SAW_RELEASE_NOTES_1_0,
    },
    historyVersion: 2,
    firstPage: "Main",
  },
  {
    oldVersion: "settings version 2",
    oldSettings: {
      settingsVersion: 2,
      ...createFinishedOnboarding(5),
      ...OLD_KEEP_ACTIVE_MODE,
      ...SAW_RELEASE_NOTES_1_0,
    },
    historyVersion: 2,
    firstPage: "Main",
    changedSettings: KEEP_ACTIVE_MODE,
  },
  {
    oldVersion: "settings version 2 with a permanently open microphone",
    oldSettings: {
      settingsVersion: 2,
      ...createFinishedOnboarding(5),
      audioCloseDelaySeconds: -1,
      ...SAW_RELEASE_NOTES_1_0,
    },
    historyVersion: 2,
    firstPage: "Main",
    changedSettings: { audioCloseDelaySeconds: DAY_MS / 2 },
  },
  {
    oldVersion: "settings version 3 in an app version before 1.0",
    oldSettings: { settingsVersion: 3, ...createFinishedOnboarding(5), ...KEEP_ACTIVE_MODE },
    historyVersion: 3,
    firstPage: "UpgradeIntro",
    changedSettings: KEEP_ACTIVE_MODE,
  },
  {
    oldVersion: "settings version 3 in the middle of the onboarding",
    oldSettings: { settingsVersion: 3, hasFinishPermission: true, completedOnboardingStep: 2 },
    historyVersion: 3,
    firstPage: "Onboarding",
  },
  {
    oldVersion: "settings version 3",
    oldSettings: {
      settingsVersion: 3,
      ...createFinishedOnboarding(9),
      ...KEEP_ACTIVE_MODE,
      ...SAW_RELEASE_NOTES_1_0,
    },
    historyVersion: 3,
    firstPage: "Main",
    changedSettings: KEEP_ACTIVE_MODE,
  },
  {
    oldVersion: "the current settings version",
    oldSettings: {
      settingsVersion: 4,
      ...createFinishedOnboarding(9),
      hasAllowPrivate: true,
      ...KEEP_ACTIVE_MODE,
      ...SAW_RELEASE_NOTES_1_0,
    },
    historyVersion: 4,
    firstPage: "Main",
    changedSettings: KEEP_ACTIVE_MODE,
  },
])(
  "after an update from $oldVersion, opens the $firstPage screen and preserves the user's data",
  async (update) => {
    const { oldSettings, historyVersion, firstPage, changedSettings } = update;
    const server = await startTalvoranServer({ clock: () => Date.now() });
    onTestFinished(() => server.close());
    const newUser = new NewUser(mocks);
    const { phone } = newUser;
    const writeSharedStorage = (values: object) =>
      phone.backendModules.call("StorageModule", "set", ["shared", values]);
    let userId = "";
    await newUser.start(server, { ...CUSTOM_SETTINGS, ...oldSettings }, async (id) => {
      userId = id;
      const { permissions, keyboardEnabled, keyboardActive } = DEFAULT_SETTINGS;
      phone.settings.update({ permissions, keyboardEnabled, keyboardActive });
      // The server doesn't know the Croatian keyboard yet, because the upload failed when the user
      // added it.
      const [keyboardsOnServer, keyboardsOnPhone] = [
        createKeyboardSettings(["de-DE:qwertz"]),
        createKeyboardSettings(["de-DE:qwertz", "hr:qwerty"]),
      ];
      const { version } = server.accounts.setKeyboardSettings(id, keyboardsOnServer);
      const pendingWrite = {
        baseData: keyboardsOnServer,
        intendedData: keyboardsOnPhone,
        localUpdatedAt: version,
        retryCount: 3,
      };
      await writeSharedStorage({
        "clientSettings.keyboard_settings": { ...keyboardsOnPhone, updated_at: version },
        "clientSettings.pending_write.keyboard_settings": pendingWrite,
        "clientSettings.last_sync_at": Date.now() - DAY_MS,
        sharedLocalSettings: { enableInputMethodHaptics: true },
        interfaceLanguageTags: ["de"],
      });
      const { database } = await createOldDatabase(phone, historyVersion);
      const rowValues = [id, Date.now() - DAY_MS];
      database
        .prepare(`INSERT INTO VoiceHistoryTable (id, user_id, status, refined_text, created_at)
      VALUES ('yesterday', ?, 'transcript', 'Hello', ?)`)
        .run(rowValues);
      database.close();
    });
    vi.useFakeTimers({
      toFake: ["Date", "performance", "setTimeout", "clearTimeout", "setInterval", "clearInterval"],
    });
    try {
      await newUser.advanceTime(1500);
      expect(newUser.currentPage).toBe(firstPage);
      for (let attempts = 0; newUser.currentPage !== "Main" && attempts < 40; attempts++) {
        newUser.continueOnboarding();
        await newUser.advanceTime(1500);
      }
      expect(newUser.currentPage).toBe("Main");
    } finally {
      newUser.killMainApp();
      vi.useRealTimers();
    }

    const app = await phone.loadInApp("keyboard", async () => ({
      ...(await import("../../../foundation/settings/appSettingService")),
      ...(await import("../../../foundation/storage/sharedStorageService")),
      ...(await import("../../../input-methods/settings/keyboardSettingsService")),
      ...(await import("../../../services/history/voiceHistoryService")),
    }));
    expect(await app.appSettingService.getAppSettings()).toMatchObject({
      ...CUSTOM_SETTINGS,
      ...changedSettings,
    });
    expect(
      await app.sharedStorageService.get(["sharedLocalSettings", "interfaceLanguageTags"]),
    ).toEqual({
      sharedLocalSettings: { enableInputMethodHaptics: true },
      interfaceLanguageTags: ["de"],
    });
    const { enabled_keyboards } = createKeyboardSettings(["de-DE:qwertz", "hr:qwerty"]);
    expect(await app.keyboardSettingsService.getLatestSnapshot()).toMatchObject({
      enabled_keyboards,
    });
    expect(server.accounts.getKeyboardSettings(userId).settings).toMatchObject({
      enabled_keyboards,
    });
    const { data } = await app.voiceHistoryService.getPaginationHistories(FIRST_HISTORY_PAGE);
    expect(data.map(({ id }) => id)).toEqual(["yesterday"]);
  },
);
