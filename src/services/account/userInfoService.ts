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
import { applyPendingSettings, PendingSettings } from "./PendingSettings";
import { fetchUserRecord } from "./requests/fetchUserRecord";
import { reportOnboardingCompleted } from "./requests/reportOnboardingCompleted";

/** Some members, or a function from the record to the whole new one. */
export type UserInfoChange = Partial<UserInfo> | ((current: UserInfo | null) => UserInfo | null);

/** An answer of the server, and whose it is. */
interface FetchedUserRecord {
  record: UserInfo;
  refreshToken: string | undefined;
}

const getRefreshToken = (record: UserInfo | null) => record?.auth?.refresh_token;

/** What only the server may read is sealed with it. */
function updatePublicKey(account: UserInfo | null): void {
  const key = account?.rsa_public_key;
  rsaCryptoService.setConfig(key ?? null, Boolean(key));
}

/** The record of who is signed in. Only the main app writes it. */
export class UserInfoService {
  readonly #writeQueue = new TaskQueue();
  readonly #pendingSettings = new PendingSettings();

  getUserInfo(): Promise<UserInfo | null> {
    return readUserInfo();
  }

  /** Writes run one after another, so that none loses what another one has changed. */
  setUserInfo(change: UserInfoChange): Promise<UserInfo | null> {
    return this.#writeQueue.run(async () => {
      const current = await this.getUserInfo();
      const next = typeof change === "function" ? change(current) : { ...current, ...change };
      if (next !== current) await sharedStorageService.setItem("userInfo", next);
      return next;
    });
  }

  /** Lets somebody in, with what the server has said of them, if it has. */
  async setSignedInUser(auth: AuthInfo, account: UserInfo | null): Promise<UserInfo | null> {
    const userRecord = account && applyPendingSettings(account, await this.#pendingSettings.read());
    const { user_id } = auth;
    // The e-mail address of the link stays in `auth`: beside it stands only what the server has said.
    const record = { auth: { ...auth, login_time: Date.now() }, user_id, ...userRecord };
    updatePublicKey(account);
    return this.setUserInfo(() => record);
  }

  /** What the account lacks and the phone has. */
  async sendMissingSettings(account: UserInfo): Promise<UserInfo | null> {
    fireAndForget(this.#pendingSettings.sendAll());
    await this.syncInterfaceLocaleIfAbsent(account);
    return this.getUserInfo();
  }

  clearUserInfo(): Promise<void> {
    return this.#writeQueue.run(() => sharedStorageService.removeItem("userInfo"));
  }

  /** What the server knows of the account; null without an answer. Stores nothing. */
  async fetchUserInfo(): Promise<UserInfo | null> {
    return (await this.#fetchCurrentRecord())?.record ?? null;
  }

  /**
   * An answer that was overtaken, by another sign-in or by a choice, is asked for again.
   * Choices that the server has not judged lie over it.
   */
  async #fetchCurrentRecord(): Promise<FetchedUserRecord | null> {
    fireAndForget(this.#pendingSettings.sendAll());
    for (;;) {
      const { revision } = this.#pendingSettings;
      const refreshToken = getRefreshToken(await this.getUserInfo());
      const record = await this.#fetchRecord(refreshToken, revision);
      const pendingSettings = await this.#pendingSettings.read();
      const isSameAuth = refreshToken === getRefreshToken(await this.getUserInfo());
      // The choices are looked at last: one could be made while the record is read.
      if (!isSameAuth || revision !== this.#pendingSettings.revision) continue;
      if (!record) return null;
      updatePublicKey(record);
      return { record: applyPendingSettings(record, pendingSettings), refreshToken };
    }
  }

  /** Callers share an answer only with those who ask for the same account, and since the same choice. */
  readonly #fetchRecord = cacheable((_refreshToken: string | undefined, _revision: number) =>
    fetchUserRecord(),
  );

  /** Brings the stored record up to date. */
  async refreshUserInfo(): Promise<UserInfo | null> {
    if (IS_IOS && !(await this.isLogin())) return this.getUserInfo();
    const account = await this.#fetchCurrentRecord();
    if (!account) return this.getUserInfo();
    const { record, refreshToken } = account;
    const stored = await this.setUserInfo((current) =>
      getRefreshToken(current) === refreshToken ? { ...current, ...record } : current,
    );
    if (getRefreshToken(stored) !== refreshToken) return this.refreshUserInfo();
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
    return this.#saveSettings({ "user_info.locale": normalizeLanguageTag(tag) });
  }

  updateTranslationLanguage(code: string): Promise<UserInfo | null> {
    return this.#saveSettings({ "translation_settings.target_languages": [code] });
  }

  /** The record shows a choice at once; nobody waits for the server. */
  #saveSettings(settings: UnsentChoices): Promise<UserInfo | null> {
    fireAndForget(this.#pendingSettings.save(settings));
    return this.setUserInfo((current) => current && applyPendingSettings(current, settings));
  }

  /**
   * Without `completed` it tells the server of an onboarding that was finished
   * on this phone; with it, only the stored record changes.
   */
  async syncOnboardingStatus(completed?: boolean, record?: UserInfo): Promise<void> {
    const userInfo = record ?? (await this.getUserInfo());
    if (!userInfo) return;
    const isCompleted = userInfo.onboarding?.[PLATFORM]?.completed;
    if (completed === undefined) {
      if (!isCompleted) await this.#reportOnboardingIfCompleted();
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

  async #reportOnboardingIfCompleted(): Promise<void> {
    const isSameAuth = createAuthGuard();
    try {
      const { hasFinishOnboarding } = await appSettingService.getAppSettings();
      const app_version = TALVORAN_APP_VERSION.split("_")[1] || TALVORAN_APP_VERSION;
      if (hasFinishOnboarding && isSameAuth())
        await reportOnboardingCompleted({ platform: PLATFORM, app_version });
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
