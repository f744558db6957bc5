import { cacheable } from "../../foundation/cacheable";
import { TALVORAN_APP_VERSION } from "../../foundation/configConstants";
import { reportFailure } from "../../foundation/errorReporting";
import type { UnsentChoices } from "../../foundation/native/stored/UnsentChoices";
import type { AuthInfo, UserInfo } from "../../foundation/native/stored/UserInfo";
import { IS_IOS, PLATFORM } from "../../foundation/platformConstants";
import { appSettingService } from "../../foundation/settings/appSettingService";
import { sharedStorageService } from "../../foundation/storage/sharedStorageService";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { TaskQueue } from "../../foundation/tasks/TaskQueue";
import { getEffectiveInterfaceLocale } from "../../i18n/interfaceLanguageChoice";
import { normalizeLanguageTag } from "../../i18n/normalizeLanguageTag";
import { rsaCryptoService } from "../api/rsaCryptoService";
import { createAuthGuard } from "../auth/authChanges";
import { isMorvexUser, readUserInfo } from "../auth/userInfo";
import { fetchUserRecord } from "./requests/fetchUserRecord";
import { reportOnboarding } from "./requests/reportOnboarding";
import { applyPendingSettings, PendingSettings } from "./userChoices";

/** Some members, or a function from the record to the whole new one. */
export type UserInfoChange = Partial<UserInfo> | ((current: UserInfo | null) => UserInfo | null);

/** An answer of the server, and whose it is. */
interface Account {
  record: UserInfo;
  credential: string | undefined;
}

const credentialOf = (record: UserInfo | null) => record?.auth?.refresh_token;

/** What only the server may read is sealed with it. */
function takeKeyOf(account: UserInfo | null): void {
  const key = account?.rsa_public_key;
  rsaCryptoService.setConfig(key ?? null, Boolean(key));
}

/** The record of who is signed in. Only the main app writes it. */
export class UserInfoService {
  readonly #writes = new TaskQueue();
  readonly #choices = new PendingSettings();

  getUserInfo(): Promise<UserInfo | null> {
    return readUserInfo();
  }

  /** Writes run one after another, so that none loses what another one has changed. */
  setUserInfo(change: UserInfoChange): Promise<UserInfo | null> {
    return this.#writes.run(async () => {
      const current = await this.getUserInfo();
      const next = typeof change === "function" ? change(current) : { ...current, ...change };
      if (next !== current) await sharedStorageService.setItem("userInfo", next);
      return next;
    });
  }

  /** Lets somebody in, with what the server has said of them, if it has. */
  async enter(auth: AuthInfo, account: UserInfo | null): Promise<UserInfo | null> {
    const known = account && applyPendingSettings(account, await this.#choices.readUnsent());
    const { user_id } = auth;
    // The e-mail address of the link stays in `auth`: beside it stands only what the server has said.
    const record = { auth: { ...auth, login_time: Date.now() }, user_id, ...known };
    takeKeyOf(account);
    return this.setUserInfo(() => record);
  }

  /** What the account lacks and the phone has. */
  async complete(account: UserInfo): Promise<UserInfo | null> {
    fireAndForget(this.#choices.send());
    await this.syncInterfaceLocaleIfAbsent(account);
    return this.getUserInfo();
  }

  clearUserInfo(): Promise<void> {
    return this.#writes.run(() => sharedStorageService.removeItem("userInfo"));
  }

  /** What the server knows of the account; null without an answer. Stores nothing. */
  async fetchUserInfo(): Promise<UserInfo | null> {
    return (await this.#askServer())?.record ?? null;
  }

  /**
   * An answer that was overtaken, by another sign-in or by a choice, is asked for again.
   * Choices that the server has not judged lie over it.
   */
  async #askServer(): Promise<Account | null> {
    fireAndForget(this.#choices.send());
    for (;;) {
      const { changes } = this.#choices;
      const credential = credentialOf(await this.getUserInfo());
      const record = await this.#fetchRecord(credential, changes);
      const unsent = await this.#choices.readUnsent();
      const isSame = credential === credentialOf(await this.getUserInfo());
      // The choices are looked at last: one could be made while the record is read.
      if (!isSame || changes !== this.#choices.changes) continue;
      if (!record) return null;
      takeKeyOf(record);
      return { record: applyPendingSettings(record, unsent), credential };
    }
  }

  /** Callers share an answer only with those who ask for the same account, and since the same choice. */
  readonly #fetchRecord = cacheable((_credential: string | undefined, _changes: number) =>
    fetchUserRecord(),
  );

  /** Brings the stored record up to date. */
  async refreshUserInfo(): Promise<UserInfo | null> {
    if (IS_IOS && !(await this.isLogin())) return this.getUserInfo();
    const account = await this.#askServer();
    if (!account) return this.getUserInfo();
    const { record, credential } = account;
    const stored = await this.setUserInfo((current) =>
      credentialOf(current) === credential ? { ...current, ...record } : current,
    );
    if (credentialOf(stored) !== credential) return this.refreshUserInfo();
    await this.syncInterfaceLocaleIfAbsent(record);
    return this.getUserInfo();
  }

  /** An account without a language gets the one in force. */
  async syncInterfaceLocaleIfAbsent({ locale }: UserInfo): Promise<void> {
    if (locale?.trim()) return;
    try {
      if (await this.isLogin())
        await this.updateInterfaceLocale(await getEffectiveInterfaceLocale());
    } catch (error) {
      reportFailure("[UserInfoService] The account stays without a language:", error);
    }
  }

  updateInterfaceLocale(tag: string): Promise<UserInfo | null> {
    return this.#choose({ "user_info.locale": normalizeLanguageTag(tag) });
  }

  updateTranslationLanguage(code: string): Promise<UserInfo | null> {
    return this.#choose({ "translation_settings.target_languages": [code] });
  }

  /** The record shows a choice at once; nobody waits for the server. */
  #choose(choice: UnsentChoices): Promise<UserInfo | null> {
    fireAndForget(this.#choices.choose(choice));
    return this.setUserInfo((current) => current && applyPendingSettings(current, choice));
  }

  /**
   * Without `completed` it tells the server of an onboarding that was finished
   * on this phone; with it, only the stored record changes.
   */
  async syncOnboardingStatus(completed?: boolean, record?: UserInfo): Promise<void> {
    const known = record ?? (await this.getUserInfo());
    if (!known) return;
    const isCompleted = known.onboarding?.[PLATFORM]?.completed;
    if (completed === undefined) {
      if (!isCompleted) await this.#reportOnboarding();
      return;
    }
    if (isCompleted === completed) return;
    await this.setUserInfo((current) => ({
      ...current,
      onboarding: {
        ...current?.onboarding,
        [PLATFORM]: { ...current?.onboarding?.[PLATFORM], completed },
      },
    }));
  }

  async #reportOnboarding(): Promise<void> {
    const isSamePerson = createAuthGuard();
    try {
      const { hasFinishOnboarding } = await appSettingService.getAppSettings();
      const app_version = TALVORAN_APP_VERSION.split("_")[1] || TALVORAN_APP_VERSION;
      if (hasFinishOnboarding && isSamePerson())
        await reportOnboarding({ platform: PLATFORM, app_version });
    } catch (error) {
      reportFailure("[UserInfoService] The onboarding was not reported:", error);
    }
  }

  async isLogin(): Promise<boolean> {
    return Boolean((await this.getUserInfo())?.auth?.access_token);
  }

  readonly isMorvexUser = isMorvexUser;
}

export const userInfoService = new UserInfoService();
