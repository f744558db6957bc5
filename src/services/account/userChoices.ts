import { cacheable } from "../../foundation/cacheable";
import { isDeepEqual } from "../../foundation/isDeepEqual";
import type { UnsentChoices } from "../../foundation/native/stored/UnsentChoices";
import type { UserInfo } from "../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../foundation/storage/localStorageService";
import { TaskQueue } from "../../foundation/tasks/TaskQueue";
import { withRetries } from "../../foundation/tasks/withRetries";
import { isRetryable } from "../api/isRetryable";
import { createAuthGuard, getAuthVersion } from "../auth/authChanges";
import { sendUserSetting } from "./requests/sendUserSetting";

type Name = keyof UnsentChoices;

const readUnsent = async () => (await localStorageService.getItem("unsent-choices")) ?? {};

/** The record as it will be once the server has taken these. */
export function applyPendingSettings(record: UserInfo, choices: UnsentChoices): UserInfo {
  const { "user_info.locale": locale, "translation_settings.target_languages": targets } = choices;
  return {
    ...record,
    ...(locale && { locale }),
    ...(targets && {
      translation_settings: { ...record.translation_settings, target_languages: targets },
    }),
  };
}

/** Languages that somebody has chosen, kept on the phone until the server has judged them. */
export class PendingSettings {
  readonly #writes = new TaskQueue();
  /** Rises with each choice and each judgement: an answer from before does not know of it. */
  changes = 0;

  async choose(choice: UnsentChoices): Promise<void> {
    this.changes++;
    await this.#change((unsent) => ({ ...unsent, ...choice }));
    await this.send();
  }

  readUnsent(): Promise<UnsentChoices> {
    return this.#writes.run(readUnsent);
  }

  async send(): Promise<void> {
    const unsent = await this.readUnsent();
    const names = Object.keys(unsent) as Name[];
    await Promise.all(names.map((name) => this.#sendOne(name, unsent[name], getAuthVersion())));
  }

  readonly #sendOne = cacheable(
    async (name: Name, value: UnsentChoices[Name], _person: number): Promise<void> => {
      const isSamePerson = createAuthGuard();
      const result = await sendUserSetting(name, value);
      if (isRetryable(result) || !isSamePerson()) return;
      this.changes++;
      await this.#change(({ [name]: latest, ...others }) =>
        isDeepEqual(latest, value) ? others : { ...others, [name]: latest },
      );
    },
  );

  #change(change: (unsent: UnsentChoices) => UnsentChoices): Promise<void> {
    const isSamePerson = createAuthGuard();
    return this.#writes.run(async () => {
      const unsent = await withRetries(readUnsent);
      await withRetries(async () => {
        if (isSamePerson()) await localStorageService.setItem("unsent-choices", change(unsent));
      });
    });
  }
}
