import type { UserSettings } from "../../foundation/native/stored/UserSettings";
import { localStorageService } from "../../foundation/storage/localStorageService";
import { TaskQueue } from "../../foundation/tasks/TaskQueue";
import {
  matchSystemLanguageToOutputLanguage,
  SUPPORTED_OUTPUT_LANGUAGE_VARIANTS,
} from "../../i18n/outputLanguageVariants";
import type { ApiResult } from "../api/apiTypes";
import { isRetryable } from "../api/isRetryable";
import { createSameAuthCheck } from "../auth/authChanges";
import { fetchOutputLanguages } from "./requests/fetchOutputLanguages";
import { sendOutputLanguages } from "./requests/sendOutputLanguages";

type OutputLanguages = UserSettings["outputLanguages"];

export const DEFAULT_USER_SETTINGS: UserSettings = {
  outputLanguages: { en: "en-US", zh: "zh-CN", es: "es-MX", fr: "fr-FR", pt: "pt-PT" },
};

/**
 * The user's variants of the dictation languages, such as "en-GB" for "en". They are synced between
 * devices.
 */
export class UserSettingsService {
  readonly #writeQueue = new TaskQueue();
  /**
   * Runs one refresh or change at a time. Otherwise, an older response could overwrite the user's
   * latest choice.
   */
  readonly #syncQueue = new TaskQueue();

  async getUserSettings(): Promise<UserSettings> {
    const stored = await localStorageService.getItem("user-settings");
    const { outputLanguages } = DEFAULT_USER_SETTINGS;
    return {
      outputLanguages: { ...outputLanguages, ...stored?.outputLanguages },
      unsent: stored?.unsent,
    };
  }

  /**
   * Chooses the variant of a language. `storedSettings` resolves once the device has stored the
   * choice. `serverResult` resolves to the server's response, or to null if the user has signed out
   * in the meantime.
   */
  chooseVariant(language: string, code: string) {
    const choice = { [language]: code };
    const storedSettings = this.#updateSettings(({ outputLanguages, unsent }) => ({
      outputLanguages: { ...outputLanguages, ...choice },
      unsent: { ...unsent, ...choice },
    }));
    const serverResult = this.#runInSyncQueue(async (isSameAuth) => {
      await storedSettings;
      // Fetch the latest variants first. Another device may have changed some, and the upload
      // replaces the variants of all languages.
      const response = await fetchOutputLanguages();
      if (!response.success) return response;
      await this.#mergeServerLanguages(response.data.data, isSameAuth);
      return isSameAuth() ? this.#sendPendingLanguages(choice) : null;
    });
    return { storedSettings, serverResult };
  }

  /**
   * Fetches the language variants from the server. If the account has none for the device's
   * language, adds the variant in `systemLocale`, such as "pt-BR".
   */
  async refreshUserSettings(systemLocale = ""): Promise<UserSettings> {
    await this.#runInSyncQueue(async (isSameAuth) => {
      const response = await fetchOutputLanguages();
      if (!response.success || !isSameAuth()) return;
      const serverLanguages = response.data.data;
      const systemVariant = matchSystemLanguageToOutputLanguage(
        systemLocale,
        SUPPORTED_OUTPUT_LANGUAGE_VARIANTS,
      );
      const isMissing = systemVariant && !serverLanguages[systemVariant.baseLanguage];
      const allLanguages = isMissing
        ? { ...serverLanguages, [systemVariant.baseLanguage]: systemVariant.code }
        : serverLanguages;
      if (isMissing && !(await sendOutputLanguages(allLanguages)).success) return;
      const { unsent } = await this.#mergeServerLanguages(allLanguages, isSameAuth);
      if (unsent && isSameAuth()) await this.#sendPendingLanguages(unsent);
    });
    return this.getUserSettings();
  }

  /**
   * Runs the task after all earlier ones. Returns null if the user has signed out in the meantime.
   */
  #runInSyncQueue<Result>(
    task: (isSameAuth: () => boolean) => Promise<Result>,
  ): Promise<Result | null> {
    const isSameAuth = createSameAuthCheck();
    return this.#syncQueue.run(async () => (isSameAuth() ? task(isSameAuth) : null));
  }

  /**
   * Merges the server's variants into the stored ones. Doesn't change pending choices, or languages
   * that the server doesn't return.
   */
  #mergeServerLanguages(
    serverLanguages: OutputLanguages,
    isSameAuth: () => boolean,
  ): Promise<UserSettings> {
    return this.#updateSettings(
      ({ outputLanguages, unsent }) => ({
        outputLanguages: { ...outputLanguages, ...serverLanguages, ...unsent },
        unsent,
      }),
      isSameAuth,
    );
  }

  /**
   * Sends the variants of all languages. If the server rejects them, discards only the choices in
   * `pendingLanguages`. Other pending choices may be valid, and are sent again later.
   */
  async #sendPendingLanguages(pendingLanguages: OutputLanguages): Promise<ApiResult | null> {
    const isSameAuth = createSameAuthCheck();
    const { outputLanguages } = await this.getUserSettings();
    if (!isSameAuth()) return null;
    const result = await sendOutputLanguages(outputLanguages);
    if (!isSameAuth()) return null;
    if (isRetryable(result)) return result;
    const settledLanguages = result.success ? outputLanguages : pendingLanguages;
    await this.#updateSettings(({ unsent = {}, ...settings }) => {
      const remainingLanguages = Object.entries(unsent).filter(
        ([language, code]) => settledLanguages[language] !== code,
      );
      return {
        ...settings,
        ...(remainingLanguages.length > 0 && { unsent: Object.fromEntries(remainingLanguages) }),
      };
    }, isSameAuth);
    return result;
  }

  /** Applies one change at a time. Does nothing if the user has signed out in the meantime. */
  #updateSettings(
    update: (current: UserSettings) => UserSettings,
    isSameAuth = createSameAuthCheck(),
  ): Promise<UserSettings> {
    return this.#writeQueue.run(async () => {
      const current = await this.getUserSettings();
      if (!isSameAuth()) return current;
      const next = update(current);
      await localStorageService.setItem("user-settings", next);
      return next;
    });
  }
}

export const userSettingsService = new UserSettingsService();
