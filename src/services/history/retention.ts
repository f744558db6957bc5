import type { AppSettings } from "../../foundation/native/stored/AppSettings";
import { appSettingService } from "../../foundation/settings/appSettingService";
import { readUserInfo } from "../auth/userInfo";

/** For how long dictations stay on the phone: milliseconds, or one of these. */
export const KEEP_FOREVER = -1;
export const KEEP_NOTHING = 0;

/** What that person has chosen on this phone, or what holds for whoever has not. */
export const getRetention = (
  { historyDurationByUser, historyDurationSeconds }: AppSettings,
  userId: string | null | undefined,
): number => historyDurationByUser?.[userId ?? ""] ?? historyDurationSeconds;

/** The same for who is signed in. */
export async function readRetention(): Promise<{ userId: string | null; retention: number }> {
  const [settings, userInfo] = await Promise.all([
    appSettingService.getAppSettings(),
    readUserInfo(),
  ]);
  const userId = userInfo?.auth?.user_id ?? null;
  return { userId, retention: getRetention(settings, userId) };
}
