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

type Variants = UserSettings["outputLanguages"];

export const DEFAULT_USER_SETTINGS: UserSettings = {
  outputLanguages: { en: "en-US", zh: "zh-CN", es: "es-MX", fr: "fr-FR", pt: "pt-PT" },
};

/** How the person's dictations are written. The server has it for all of their phones. */
export class UserSettingsService {
  readonly #writes = new TaskQueue();
  /** Refreshes and changes take turns, or an answer could be older than the last choice. */
  readonly #turns = new TaskQueue();

  async getUserSettings(): Promise<UserSettings> {
    const stored = await localStorageService.getItem("user-settings");
    const { outputLanguages } = DEFAULT_USER_SETTINGS;
    return {
      outputLanguages: { ...outputLanguages, ...stored?.outputLanguages },
      unsent: stored?.unsent,
    };
  }

  /** `stored` at once; the `answer` is null when its person has gone by then. */
  chooseVariant(language: string, code: string) {
    const choice = { [language]: code };
    const stored = this.#change(({ outputLanguages, unsent }) => ({
      outputLanguages: { ...outputLanguages, ...choice },
      unsent: { ...unsent, ...choice },
    }));
    const answer = this.#inTurn(async (isWanted) => {
      await stored;
      // Another phone may have chosen meanwhile, and the server takes only whole maps.
      const reply = await fetchOutputLanguages();
      if (!reply.success) return reply;
      await this.#take(reply.data.data, isWanted);
      return isWanted() ? this.#send(choice) : null;
    });
    return { stored, answer };
  }

  /** With the phone's language, an account that has no variant of it yet gets that one. */
  async refreshUserSettings(systemLocale = ""): Promise<UserSettings> {
    await this.#inTurn(async (isWanted) => {
      const reply = await fetchOutputLanguages();
      if (!reply.success || !isWanted()) return;
      const known = reply.data.data;
      const variant = matchSystemLanguageToOutputLanguage(
        systemLocale,
        SUPPORTED_OUTPUT_LANGUAGE_VARIANTS,
      );
      const isNew = variant && !known[variant.baseLanguage];
      const whole = isNew ? { ...known, [variant.baseLanguage]: variant.code } : known;
      if (isNew && !(await sendOutputLanguages(whole)).success) return;
      const { unsent } = await this.#take(whole, isWanted);
      if (unsent && isWanted()) await this.#send(unsent);
    });
    return this.getUserSettings();
  }

  /** Null when the person who asks has gone by then. */
  #inTurn<Result>(task: (isWanted: () => boolean) => Promise<Result>): Promise<Result | null> {
    const isWanted = createAuthGuard();
    return this.#turns.run(async () => (isWanted() ? task(isWanted) : null));
  }

  /** Languages that the server does not name keep their variant, and those just chosen theirs. */
  #take(known: Variants, isWanted: () => boolean): Promise<UserSettings> {
    return this.#change(
      ({ outputLanguages, unsent }) => ({
        outputLanguages: { ...outputLanguages, ...known, ...unsent },
        unsent,
      }),
      isWanted,
    );
  }

  /** A refusal may be the fault of these choices alone; others on their way are sent again. */
  async #send(choices: Variants): Promise<ApiResult | null> {
    const isWanted = createAuthGuard();
    const { outputLanguages } = await this.getUserSettings();
    if (!isWanted()) return null;
    const result = await sendOutputLanguages(outputLanguages);
    if (!isWanted()) return null;
    if (isRetryable(result)) return result;
    const judged = result.success ? outputLanguages : choices;
    await this.#change(({ unsent = {}, ...settings }) => {
      const left = Object.entries(unsent).filter(([language, code]) => judged[language] !== code);
      return { ...settings, ...(left.length > 0 && { unsent: Object.fromEntries(left) }) };
    }, isWanted);
    return result;
  }

  /** Writes run one after another, and none for somebody who has gone. */
  #change(
    change: (current: UserSettings) => UserSettings,
    isWanted = createAuthGuard(),
  ): Promise<UserSettings> {
    return this.#writes.run(async () => {
      const current = await this.getUserSettings();
      if (!isWanted()) return current;
      const next = change(current);
      await localStorageService.setItem("user-settings", next);
      return next;
    });
  }
}

export const userSettingsService = new UserSettingsService();
