import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { useUserInfoState } from "../../../../services/account/userInfoState";
import { getRetention } from "../../../../services/history/retention";

/** For how long who is signed in keeps their dictations. */
export function useHistoryRetention(): number {
  const userId = useUserInfoState(({ auth }) => auth?.user_id);
  return useAppSettingsState((settings) => getRetention(settings, userId));
}
