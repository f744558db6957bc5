import type { t as translate } from "../../../../i18n/i18n";
import { memoizeByLanguage } from "../../../../i18n/memoizeByLanguage";

// The system's way to write a date keeps the time zone that it was made in: it gets the day alone.
const getDateFormatter = memoizeByLanguage(
  (locale) =>
    new Intl.DateTimeFormat(locale, {
      month: "long",
      day: "numeric",
      year: "numeric",
      timeZone: "UTC",
    }),
);

/** The day of a time, as somebody calls it at another time, today. */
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
  // The day before, also when a clock change made it longer or shorter.
  comparedDate.setDate(comparedDate.getDate() - 1);
  if (dateString === comparedDate.toDateString()) return t("history__section__yesterday");
  const utcDate = Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
  return getDateFormatter(language).format(utcDate);
}
