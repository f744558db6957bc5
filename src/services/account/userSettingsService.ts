import type { UserSettings } from "../../foundation/native/stored/UserSettings";
import { localStorageService } from "../../foundation/storage/localStorageService";
import { TaskQueue } from "../../foundation/tasks/TaskQueue";
import {
  matchSystemLanguageToOutputLanguage,
  SUPPORTED_OUTPUT_LANGUAGE_VARIANTS,
} from "../../i18n/outputLanguageVariants";
import { untilPersonChanges } from "../person/personChanges";
import { fetchOutputLanguages } from "./requests/fetchOutputLanguages";
import { sendOutputLanguages } from "./requests/sendOutputLanguages";

export const DEFAULT_USER_SETTINGS: UserSettings = {
  outputLanguages: { en: "en-US", zh: "zh-CN", es: "es-MX", fr: "fr-FR", pt: "pt-PT" },
};

type UserSettingsChange = Partial<UserSettings> | ((current: UserSettings) => UserSettings);

/** How the person's dictations are written. The server has it for all of their phones. */
export class UserSettingsService {
  readonly #writes = new TaskQueue();
  readonly #requests = new TaskQueue();
  #choices = 0;

  async getUserSettings(): Promise<UserSettings> {
    return merge(DEFAULT_USER_SETTINGS, await localStorageService.getItem("user-settings"));
  }

  /** Languages that the change does not name keep their variant. */
  updateUserSettings(change: UserSettingsChange): Promise<UserSettings> {
    const isWanted = untilPersonChanges();
    return this.#writes.run(async () => {
      const current = await this.getUserSettings();
      if (!isWanted()) return current;
      const next = typeof change === "function" ? change(current) : merge(current, change);
      await localStorageService.setItem("user-settings", next);
      return next;
    });
  }

  /** Stores the map once the server has taken it. */
  async updateOutputLanguages(outputLanguages: Record<string, string>) {
    this.#choices++;
    const isWanted = this.#untilNextChoice();
    const result = await this.#requests.run(() => sendOutputLanguages(outputLanguages));
    if (result.success && isWanted()) await this.updateUserSettings({ outputLanguages });
    return result;
  }

  /** With the phone's language, an account that has no variant of it yet gets that one. */
  async refreshUserSettings(systemLocale = ""): Promise<UserSettings> {
    const isWanted = this.#untilNextChoice();
    const outputLanguages = await fetchOutputLanguages();
    if (!outputLanguages || !isWanted()) return this.getUserSettings();
    const variant = matchSystemLanguageToOutputLanguage(
      systemLocale,
      SUPPORTED_OUTPUT_LANGUAGE_VARIANTS,
    );
    if (!variant || outputLanguages[variant.baseLanguage]) {
      return this.updateUserSettings({ outputLanguages });
    }
    await this.updateOutputLanguages({ ...outputLanguages, [variant.baseLanguage]: variant.code });
    return this.getUserSettings();
  }

  /** An answer that does not know of the latest choice must not take it back. */
  #untilNextChoice(): () => boolean {
    const choices = this.#choices;
    const isSamePerson = untilPersonChanges();
    return () => isSamePerson() && choices === this.#choices;
  }
}

const merge = (settings: UserSettings, change: Partial<UserSettings> | null): UserSettings => ({
  outputLanguages: { ...settings.outputLanguages, ...change?.outputLanguages },
});

export const userSettingsService = new UserSettingsService();
