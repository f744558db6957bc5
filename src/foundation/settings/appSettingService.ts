import type { AppSettings, StoredAppSettings } from "../native/stored/AppSettings";
import { LATEST_RELEASE_NOTES_VERSION } from "../releaseNotesVersions";
import { localStorageService } from "../storage/localStorageService";
import { TaskQueue } from "../tasks/TaskQueue";
import { DEFAULT_APP_SETTINGS, FIXED_AUDIO_SETTINGS, SETTINGS_VERSION } from "./appSettings";
import { migrateAppSettings, needsMigration } from "./migrateAppSettings";

/** Members to change, or a function that returns the complete new settings. */
export type AppSettingsChange = Partial<AppSettings> | ((current: AppSettings) => AppSettings);

/** The only code that reads and writes the stored settings. */
export class AppSettingService {
  readonly #updateQueue = new TaskQueue();

  /**
   * Returns the settings. Settings of an older version are migrated here, but stored only with the
   * next change: both apps start after an update, and by storing them, one app could overwrite a
   * change that the user makes in the other one at the same time.
   */
  async getAppSettings(): Promise<AppSettings> {
    const storedSettings: StoredAppSettings =
      (await localStorageService.getItem("app-settings")) ?? DEFAULT_APP_SETTINGS;
    const migratedSettings = needsMigration(storedSettings)
      ? migrateAppSettings(storedSettings)
      : storedSettings;
    const { hasFinishPermission, ...otherSettings } = migratedSettings;
    const currentSettings =
      hasFinishPermission && !otherSettings.hasAllowPrivate
        ? { ...otherSettings, hasAllowPrivate: true }
        : migratedSettings;
    return { ...DEFAULT_APP_SETTINGS, ...currentSettings, ...FIXED_AUDIO_SETTINGS };
  }

  /**
   * Resolves to the stored settings. Updates run one after another, so that none of them is lost.
   */
  updateAppSettings(change: AppSettingsChange): Promise<AppSettings> {
    return this.#updateQueue.run(async () => {
      const current = await this.getAppSettings();
      const changedSettings =
        typeof change === "function" ? change(current) : { ...current, ...change };
      const next = { ...changedSettings, settingsVersion: SETTINGS_VERSION };
      if (next.hasFinishOnboarding && !current.hasFinishOnboarding)
        skipReleaseNotesForNewUser(next);
      await localStorageService.setItem("app-settings", next);
      return next;
    });
  }

  /** Resets all settings, except that the user has already been asked about notifications. */
  resetAppSettings(): Promise<AppSettings> {
    return this.updateAppSettings(({ isRequestNotification }) => ({
      ...DEFAULT_APP_SETTINGS,
      isRequestNotification,
    }));
  }
}

/** Marks the latest release notes as displayed for new users, who don't know any older version. */
function skipReleaseNotesForNewUser(settings: AppSettings): void {
  if (!LATEST_RELEASE_NOTES_VERSION) return;
  if (!settings.hasEverFinishOnboarding) {
    settings.releaseNotesShownVersions = {
      ...settings.releaseNotesShownVersions,
      [LATEST_RELEASE_NOTES_VERSION]: true,
    };
  }
  settings.hasEverFinishOnboarding = false;
}

export const appSettingService = new AppSettingService();
