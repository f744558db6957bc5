import type { AppSettings, StoredAppSettings } from "../native/stored/AppSettings";
import { LATEST_RELEASE_NOTES_VERSION } from "../releaseNotesVersions";
import { localStorageService } from "../storage/localStorageService";
import { TaskQueue } from "../tasks/TaskQueue";
import { DEFAULT_APP_SETTINGS, FIXED_AUDIO_SETTINGS, SETTINGS_VERSION } from "./appSettings";
import { migrateAppSettings, needsMigration } from "./migrateAppSettings";

/** The settings to change, or a function that returns the complete new settings. */
export type AppSettingsChange = Partial<AppSettings> | ((current: AppSettings) => AppSettings);

/** Reads and writes the stored settings. No other code may access them directly. */
export class AppSettingService {
  readonly #updateQueue = new TaskQueue();

  /**
   * Returns the settings, after migrating them if an older version of the app has stored them.
   *
   * The migrated settings are saved only together with the next change. Both apps start after an
   * update. If one app saved the migrated settings immediately, it could overwrite a change that
   * the user is making in the other app.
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
   * Changes the settings, and resolves to the new ones. Updates run one after another, so that none
   * is lost.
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

  /**
   * Resets all settings except `isRequestNotification`, which records that the user has already
   * been asked about notifications.
   */
  resetAppSettings(): Promise<AppSettings> {
    return this.updateAppSettings(({ isRequestNotification }) => ({
      ...DEFAULT_APP_SETTINGS,
      isRequestNotification,
    }));
  }
}

/** Marks the latest release notes as seen for new users, who have never used an older version. */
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
