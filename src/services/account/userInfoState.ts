import { useEffect } from "react";
import { create } from "zustand";
import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import type { AuthInfo, UserInfo } from "../../foundation/native/stored/UserInfo";
import { onForeground } from "../../foundation/onForeground";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { withRetries } from "../../foundation/tasks/withRetries";
import { setStorageTranslationLanguageCode } from "../../i18n/translationLanguages";
import { createSameAuthCheck, updateAuth } from "../auth/authChanges";
import { type UserInfoChange, userInfoService } from "./userInfoService";

/** The user record for the UI. Empty while signed out, and until the record has been read. */
export const useUserInfoState = create<UserInfo>()(() => ({}));

function updateUserInfoStore(record: UserInfo | null): UserInfo | null {
  useUserInfoState.setState(record ?? {}, true);
  updateAuth(record?.auth ?? null);
  return record;
}

/**
 * Updates this app's store immediately, and notifies both apps that the user record has changed.
 */
function publishUserInfo(record: UserInfo | null): UserInfo | null {
  fireAndForget(withRetries(() => darwinEventBusService.emit("onUserInfoUpdate")));
  return updateUserInfoStore(record);
}

export const userInfoActions = {
  /**
   * Retries if reading fails. Otherwise, this app could miss a sign-out and keep using the previous
   * user's data.
   */
  getUserInfo: async () =>
    updateUserInfoStore(await withRetries(() => userInfoService.getUserInfo())),
  setUserInfo: async (change: UserInfoChange) =>
    publishUserInfo(await userInfoService.setUserInfo(change)),
  /**
   * Signs the user in. `account` is the server's user record, or null if it hasn't been loaded yet.
   */
  async setSignedInUser(auth: AuthInfo, account: UserInfo | null) {
    publishUserInfo(await withRetries(() => userInfoService.setSignedInUser(auth, account)));
    if (account) fireAndForget(userInfoService.sendMissingSettings(account).then(publishUserInfo));
  },
  async clearUserInfo() {
    await userInfoService.clearUserInfo();
    publishUserInfo(null);
  },
  refreshUserInfo: async () => publishUserInfo(await userInfoService.refreshUserInfo()),
  syncOnboardingStatus: (completed?: boolean) => userInfoService.syncOnboardingStatus(completed),
  async updateTranslationLanguage(code: string) {
    const isSameAuth = createSameAuthCheck();
    const record = await userInfoService.updateTranslationLanguage(code);
    if (isSameAuth()) fireAndForget(setStorageTranslationLanguageCode(code));
    return publishUserInfo(record);
  },
  updateInterfaceLocale: async (tag: string) =>
    publishUserInfo(await userInfoService.updateInterfaceLocale(tag)),
};

/**
 * Updates the store whenever the stored record changes. With `refresh`, also fetches the record
 * from the server when the app starts and whenever it returns to the foreground.
 */
export function useInitUserInfo(refresh = false): void {
  useEffect(() => {
    const { getUserInfo, refreshUserInfo } = userInfoActions;
    const subscriptions: { remove(): void }[] = [
      darwinEventBusService.addListener("onUserInfoUpdate", getUserInfo),
    ];
    fireAndForget(getUserInfo());
    if (refresh) {
      fireAndForget(refreshUserInfo());
      subscriptions.push(onForeground(() => fireAndForget(refreshUserInfo())));
    }
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [refresh]);
}
