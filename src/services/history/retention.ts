import type { AppSettings } from "../../foundation/native/stored/AppSettings";
import { appSettingService } from "../../foundation/settings/appSettingService";
import { readUserInfo } from "../auth/userInfo";

/** Special values for the retention of the history. All other values are in milliseconds. */
export const KEEP_FOREVER = -1;
export const KEEP_NOTHING = 0;

/**
 * Returns how long to keep this user's history, in milliseconds. The default for users who haven't
 * chosen a duration is `historyDurationSeconds`. Despite its name, it is also in milliseconds.
 */
export const getHistoryRetentionMs = (
  { historyDurationByUser, historyDurationSeconds }: AppSettings,
  userId: string | null | undefined,
): number => historyDurationByUser?.[userId ?? ""] ?? historyDurationSeconds;

/** Returns the signed-in user's ID and how long their history is kept. */
export async function readHistoryRetention(): Promise<{
  userId: string | null;
  retention: number;
}> {
  const [settings, userInfo] = await Promise.all([
    appSettingService.getAppSettings(),
    readUserInfo(),
  ]);
  const userId = userInfo?.auth?.user_id ?? null;
  return { userId, retention: getHistoryRetentionMs(settings, userId) };
}
