import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { useUserInfoState } from "../../../../services/account/userInfoState";
import { getRetention } from "../../../../services/history/retention";

/** Returns how long the dictations of the signed-in user are stored. */
export function useHistoryRetention(): number {
  const userId = useUserInfoState(({ auth }) => auth?.user_id);
  return useAppSettingsState((settings) => getRetention(settings, userId));
}
