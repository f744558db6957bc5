import type { AppSettings } from "../../foundation/native/stored/AppSettings";

/** For how long dictations stay on the phone: milliseconds, or one of these. */
export const KEEP_FOREVER = -1;
export const KEEP_NOTHING = 0;

/** What that person has chosen on this phone, or what holds for whoever has not. */
export const keptFor = (
  { historyDurationByUser, historyDurationSeconds }: AppSettings,
  userId: string | null | undefined,
): number => historyDurationByUser?.[userId ?? ""] ?? historyDurationSeconds;
