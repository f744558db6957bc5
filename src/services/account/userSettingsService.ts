import type { UserSettings } from "../../foundation/native/stored/UserSettings";
import { localStorageService } from "../../foundation/storage/localStorageService";
import { TaskQueue } from "../../foundation/tasks/TaskQueue";
import {
  matchSystemLanguageToOutputLanguage,
  SUPPORTED_OUTPUT_LANGUAGE_VARIANTS,
} from "../../i18n/outputLanguageVariants";
import type { ApiResult } from "../api/apiTypes";
import { isRetryable } from "../api/isRetryable";
import { createAuthGuard } from "../auth/authChanges";
import { fetchOutputLanguages } from "./requests/fetchOutputLanguages";
import { sendOutputLanguages } from "./requests/sendOutputLanguages";

type OutputLanguages = UserSettings["outputLanguages"];

export const DEFAULT_USER_SETTINGS: UserSettings = {
  outputLanguages: { en: "en-US", zh: "zh-CN", es: "es-MX", fr: "fr-FR", pt: "pt-PT" },
};

/** How the person's dictations are written. The server has it for all of their phones. */
export class UserSettingsService {
  readonly #writeQueue = new TaskQueue();
  /** Refreshes and changes take turns, or an answer could be older than the last choice. */
  readonly #syncQueue = new TaskQueue();

  async getUserSettings(): Promise<UserSettings> {
    const stored = await localStorageService.getItem("user-settings");
    const { outputLanguages } = DEFAULT_USER_SETTINGS;
    return {
      outputLanguages: { ...outputLanguages, ...stored?.outputLanguages },
      unsent: stored?.unsent,
    };
  }

  /** `storedSettings` at once; the `serverResult` is null when its person has gone by then. */
  chooseVariant(language: string, code: string) {
    const choice = { [language]: code };
    const storedSettings = this.#updateSettings(({ outputLanguages, unsent }) => ({
      outputLanguages: { ...outputLanguages, ...choice },
      unsent: { ...unsent, ...choice },
    }));
    const serverResult = this.#runInSyncQueue(async (isSameAuth) => {
      await storedSettings;
      // Another phone may have chosen meanwhile, and the server takes only whole maps.
      const response = await fetchOutputLanguages();
      if (!response.success) return response;
      await this.#mergeServerLanguages(response.data.data, isSameAuth);
      return isSameAuth() ? this.#sendPendingLanguages(choice) : null;
    });
    return { storedSettings, serverResult };
  }

  /** With the phone's language, an account that has no variant of it yet gets that one. */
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

  /** Null when the person who asks has gone by then. */
  #runInSyncQueue<Result>(
    task: (isSameAuth: () => boolean) => Promise<Result>,
  ): Promise<Result | null> {
    const isSameAuth = createAuthGuard();
    return this.#syncQueue.run(async () => (isSameAuth() ? task(isSameAuth) : null));
  }

  /** Languages that the server does not name keep their variant, and those just chosen theirs. */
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

  /** A refusal may be the fault of these choices alone; others on their way are sent again. */
  async #sendPendingLanguages(pendingLanguages: OutputLanguages): Promise<ApiResult | null> {
    const isSameAuth = createAuthGuard();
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

  /** Writes run one after another, and none for somebody who has gone. */
  #updateSettings(
    update: (current: UserSettings) => UserSettings,
    isSameAuth = createAuthGuard(),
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
