import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { useUserInfoState } from "../../../../services/account/userInfoState";
import { getHistoryRetentionMs } from "../../../../services/history/retention";

/** Returns how long the app keeps the signed-in user's dictations. */
export function useHistoryRetention(): number {
  const userId = useUserInfoState(({ auth }) => auth?.user_id);
  return useAppSettingsState((settings) => getHistoryRetentionMs(settings, userId));
}
