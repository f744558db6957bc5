import { useEffect } from "react";
import { create } from "zustand";
import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import type { AuthInfo, UserInfo } from "../../foundation/native/stored/UserInfo";
import { onForeground } from "../../foundation/onForeground";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { withRetries } from "../../foundation/tasks/withRetries";
import { setStorageTranslationLanguageCode } from "../../i18n/translationLanguages";
import { createAuthGuard, updateAuth } from "../auth/authChanges";
import { type UserInfoChange, userInfoService } from "./userInfoService";

/** The user record as this app's screens see it; empty while nobody is signed in. */
export const useUserInfoState = create<UserInfo>()(() => ({}));

function show(record: UserInfo | null): UserInfo | null {
  useUserInfoState.setState(record ?? {}, true);
  updateAuth(record?.auth ?? null);
  return record;
}

/** Both apps read the record again when they hear of a change. */
function announce(record: UserInfo | null): UserInfo | null {
  fireAndForget(withRetries(() => darwinEventBusService.emit("onUserInfoUpdate")));
  return show(record);
}

export const userInfoActions = {
  /** Whoever misses a sign-out would go on for the last person. */
  getUserInfo: async () => show(await withRetries(() => userInfoService.getUserInfo())),
  setUserInfo: async (change: UserInfoChange) =>
    announce(await userInfoService.setUserInfo(change)),
  /** A sign-in, with what the server has said of it, if it has. */
  async enter(auth: AuthInfo, account: UserInfo | null) {
    announce(await withRetries(() => userInfoService.enter(auth, account)));
    if (account) fireAndForget(userInfoService.complete(account).then(announce));
  },
  async clearUserInfo() {
    await userInfoService.clearUserInfo();
    announce(null);
  },
  refreshUserInfo: async () => announce(await userInfoService.refreshUserInfo()),
  syncOnboardingStatus: (completed?: boolean) => userInfoService.syncOnboardingStatus(completed),
  async updateTranslationLanguage(code: string) {
    const isSamePerson = createAuthGuard();
    const record = await userInfoService.updateTranslationLanguage(code);
    if (isSamePerson()) fireAndForget(setStorageTranslationLanguageCode(code));
    return announce(record);
  },
  updateInterfaceLocale: async (tag: string) =>
    announce(await userInfoService.updateInterfaceLocale(tag)),
};

/** Keeps the store in step; with `refresh` also the record with the server. */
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
