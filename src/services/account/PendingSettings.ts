import { cacheable } from "../../foundation/cacheable";
import { isDeepEqual } from "../../foundation/isDeepEqual";
import type { UnsentChoices } from "../../foundation/native/stored/UnsentChoices";
import type { UserInfo } from "../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../foundation/storage/localStorageService";
import { TaskQueue } from "../../foundation/tasks/TaskQueue";
import { withRetries } from "../../foundation/tasks/withRetries";
import { isRetryable } from "../api/isRetryable";
import { createSameAuthCheck, getAuthVersion } from "../auth/authChanges";
import { sendUserSetting } from "./requests/sendUserSetting";

type SettingName = keyof UnsentChoices;

const readPendingSettings = async () => (await localStorageService.getItem("unsent-choices")) ?? {};

/** Overlays settings that the server hasn't accepted yet on the user record. */
export function applyPendingSettings(record: UserInfo, pendingSettings: UnsentChoices): UserInfo {
  const { "user_info.locale": locale, "translation_settings.target_languages": targetLanguages } =
    pendingSettings;
  return {
    ...record,
    ...(locale && { locale }),
    ...(targetLanguages && {
      translation_settings: { ...record.translation_settings, target_languages: targetLanguages },
    }),
  };
}

/**
 * Stores the user's interface and translation languages on the device until the server accepts or
 * rejects them.
 */
export class PendingSettings {
  readonly #writeQueue = new TaskQueue();
  /**
   * Increases when a language is saved, and when the server accepts or rejects it. User records
   * requested before the latest increase are stale.
   */
  revision = 0;

  async save(settings: UnsentChoices): Promise<void> {
    this.revision++;
    await this.#updateStored((pendingSettings) => ({ ...pendingSettings, ...settings }));
    await this.sendAll();
  }

  read(): Promise<UnsentChoices> {
    return this.#writeQueue.run(readPendingSettings);
  }

  async sendAll(): Promise<void> {
    const pendingSettings = await this.read();
    const names = Object.keys(pendingSettings) as SettingName[];
    await Promise.all(
      names.map((name) => this.#sendSetting(name, pendingSettings[name], getAuthVersion())),
    );
  }

  readonly #sendSetting = cacheable(
    async (
      name: SettingName,
      value: UnsentChoices[SettingName],
      // Unused, but part of the cache key, so that two users never share a request.
      _authVersion: number,
    ): Promise<void> => {
      const isSameAuth = createSameAuthCheck();
      const result = await sendUserSetting(name, value);
      if (isRetryable(result) || !isSameAuth()) return;
      this.revision++;
      await this.#updateStored(({ [name]: latestValue, ...others }) =>
        isDeepEqual(latestValue, value) ? others : { ...others, [name]: latestValue },
      );
    },
  );

  #updateStored(change: (pendingSettings: UnsentChoices) => UnsentChoices): Promise<void> {
    const isSameAuth = createSameAuthCheck();
    return this.#writeQueue.run(async () => {
      const pendingSettings = await withRetries(readPendingSettings);
      await withRetries(async () => {
        if (isSameAuth())
          await localStorageService.setItem("unsent-choices", change(pendingSettings));
      });
    });
  }
}
