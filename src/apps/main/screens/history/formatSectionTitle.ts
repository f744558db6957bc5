import type { t as translate } from "../../../../i18n/i18n";
import { memoizeByLanguage } from "../../../../i18n/memoizeByLanguage";

// The formatter is cached, so it would keep using the time zone in which it was created. Therefore,
// it formats UTC dates, and the caller converts the local date to UTC.
const getDateFormatter = memoizeByLanguage(
  (locale) =>
    new Intl.DateTimeFormat(locale, {
      month: "long",
      day: "numeric",
      year: "numeric",
      timeZone: "UTC",
    }),
);

/** Returns the heading for the day of `time`: "Today", "Yesterday" or the date. */
export function formatSectionTitle(
  time: number,
  today: number,
  t: typeof translate,
  language: string,
): string {
  const date = new Date(time);
  const dateString = date.toDateString();
  const comparedDate = new Date(today);
  if (dateString === comparedDate.toDateString()) return t("history__section__today");
  // Subtract a calendar day instead of 24 hours, because a day on which daylight-saving time starts
  // or ends has 23 or 25 hours.
  comparedDate.setDate(comparedDate.getDate() - 1);
  if (dateString === comparedDate.toDateString()) return t("history__section__yesterday");
  const utcDate = Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
  return getDateFormatter(language).format(utcDate);
}
