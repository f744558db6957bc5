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
import { createSameAuthCheck } from "../auth/authChanges";
import { isMorvexUser, readUserInfo } from "../auth/userInfo";
import { applyPendingSettings, PendingSettings } from "./PendingSettings";
import { fetchUserRecord } from "./requests/fetchUserRecord";
import { reportOnboardingCompleted } from "./requests/reportOnboardingCompleted";

/** Either the fields to change, or a function that returns the new record. */
export type UserInfoChange = Partial<UserInfo> | ((current: UserInfo | null) => UserInfo | null);

/** A user record from the server, and the refresh token of the user for whom it was fetched. */
interface FetchedUserRecord {
  record: UserInfo;
  refreshToken: string | undefined;
}

const getRefreshToken = (record: UserInfo | null) => record?.auth?.refresh_token;

/** Sets the public key that encrypts data for the server, such as telemetry. */
function updatePublicKey(account: UserInfo | null): void {
  const key = account?.rsa_public_key;
  rsaCryptoService.setConfig(key ?? null, Boolean(key));
}

/** Reads and changes the signed-in user's record. Only the main app may change it. */
export class UserInfoService {
  readonly #writeQueue = new TaskQueue();
  readonly #pendingSettings = new PendingSettings();

  getUserInfo(): Promise<UserInfo | null> {
    return readUserInfo();
  }

  /** Applies one change at a time, so that simultaneous changes don't overwrite each other. */
  setUserInfo(change: UserInfoChange): Promise<UserInfo | null> {
    return this.#writeQueue.run(async () => {
      const current = await this.getUserInfo();
      const next = typeof change === "function" ? change(current) : { ...current, ...change };
      if (next !== current) await sharedStorageService.setItem("userInfo", next);
      return next;
    });
  }

  /**
   * Signs the user in. `account` is the server's user record, or null if it hasn't been loaded yet.
   */
  async setSignedInUser(auth: AuthInfo, account: UserInfo | null): Promise<UserInfo | null> {
    const userRecord = account && applyPendingSettings(account, await this.#pendingSettings.read());
    const { user_id } = auth;
    // The e-mail address in the sign-in link is unverified, so store it only in `auth`, not in
    // `email`.
    const record = { auth: { ...auth, login_time: Date.now() }, user_id, ...userRecord };
    updatePublicKey(account);
    return this.setUserInfo(() => record);
  }

  /** Sends pending settings to the server, and the interface language if the account has none. */
  async sendMissingSettings(account: UserInfo): Promise<UserInfo | null> {
    fireAndForget(this.#pendingSettings.sendAll());
    await this.syncInterfaceLocaleIfAbsent(account);
    return this.getUserInfo();
  }

  clearUserInfo(): Promise<void> {
    return this.#writeQueue.run(() => sharedStorageService.removeItem("userInfo"));
  }

  /** Fetches the account data without storing it. Returns null if there is no valid response. */
  async fetchUserInfo(): Promise<UserInfo | null> {
    return (await this.#fetchCurrentRecord())?.record ?? null;
  }

  /**
   * Fetches the account data and applies pending settings to it. Starts over if the user or a
   * setting changes during the request.
   */
  async #fetchCurrentRecord(): Promise<FetchedUserRecord | null> {
    fireAndForget(this.#pendingSettings.sendAll());
    for (;;) {
      const { revision } = this.#pendingSettings;
      const refreshToken = getRefreshToken(await this.getUserInfo());
      const record = await this.#fetchRecord(refreshToken, revision);
      const pendingSettings = await this.#pendingSettings.read();
      const isSameAuth = refreshToken === getRefreshToken(await this.getUserInfo());
      // Compare the revision last, because a setting may change while the user record is being
      // read.
      if (!isSameAuth || revision !== this.#pendingSettings.revision) continue;
      if (!record) return null;
      updatePublicKey(record);
      return { record: applyPendingSettings(record, pendingSettings), refreshToken };
    }
  }

  /**
   * Simultaneous calls share one request, unless the user or a setting has changed between them.
   */
  readonly #fetchRecord = cacheable((_refreshToken: string | undefined, _revision: number) =>
    fetchUserRecord(),
  );

  /** Updates the stored record with the latest account data from the server. */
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

  /** If the account has no language, sets it to the current interface language. */
  async syncInterfaceLocaleIfAbsent({ locale }: UserInfo): Promise<void> {
    if (locale?.trim()) return;
    try {
      if (await this.isLogin())
        await this.updateInterfaceLocale(await getEffectiveInterfaceLocale());
    } catch (error) {
      reportFailure("[UserInfoService] Failed to set the account's language:", error);
    }
  }

  updateInterfaceLocale(tag: string): Promise<UserInfo | null> {
    return this.#saveSettings({ "user_info.locale": normalizeLanguageTag(tag) });
  }

  updateTranslationLanguage(code: string): Promise<UserInfo | null> {
    return this.#saveSettings({ "translation_settings.target_languages": [code] });
  }

  /**
   * Changes the stored record immediately, and sends the settings to the server in the background.
   */
  #saveSettings(settings: UnsentChoices): Promise<UserInfo | null> {
    fireAndForget(this.#pendingSettings.save(settings));
    return this.setUserInfo((current) => current && applyPendingSettings(current, settings));
  }

  /**
   * Without `completed`, reports to the server that the user has completed the onboarding on this
   * device, unless the stored record already says so. With `completed`, only updates the stored
   * record.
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
    const isSameAuth = createSameAuthCheck();
    try {
      const { hasFinishOnboarding } = await appSettingService.getAppSettings();
      const app_version = TALVORAN_APP_VERSION.split("_")[1] || TALVORAN_APP_VERSION;
      if (hasFinishOnboarding && isSameAuth())
        await reportOnboardingCompleted({ platform: PLATFORM, app_version });
    } catch (error) {
      reportFailure("[UserInfoService] Failed to report the finished onboarding:", error);
    }
  }

  async isLogin(): Promise<boolean> {
    return Boolean((await this.getUserInfo())?.auth?.access_token);
  }

  readonly isMorvexUser = isMorvexUser;
}

export const userInfoService = new UserInfoService();
