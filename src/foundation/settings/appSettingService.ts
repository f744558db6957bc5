import type { AppSettings, StoredAppSettings } from "../native/stored/AppSettings";
import { LATEST_RELEASE_NOTES_VERSION } from "../releaseNotesVersions";
import { localStorageService } from "../storage/localStorageService";
import { TaskQueue } from "../tasks/TaskQueue";
import { DEFAULT_APP_SETTINGS, FIXED_AUDIO_SETTINGS, SETTINGS_VERSION } from "./appSettings";
import { migrateAppSettings, needsMigration } from "./migrateAppSettings";

/** Some members, or a function from the settings to the whole new record. */
export type AppSettingsChange = Partial<AppSettings> | ((current: AppSettings) => AppSettings);

/** The only code that reads and writes the settings. */
export class AppSettingService {
  readonly #updateQueue = new TaskQueue();

  /**
   * An older record is migrated by whoever reads it, and stored with the next change.
   * Both apps start after an update: one that stored it then would take back what
   * somebody changes in the other meanwhile.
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

  /** Gives the record written. Updates run one after another, so that none is lost. */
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

  /** Everything goes, but for the memory of having asked for notifications. */
  resetAppSettings(): Promise<AppSettings> {
    return this.updateAppSettings(({ isRequestNotification }) => ({
      ...DEFAULT_APP_SETTINGS,
      isRequestNotification,
    }));
  }
}

/** What is new is new only to people who knew the app before. */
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
