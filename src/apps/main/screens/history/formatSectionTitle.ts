import type { t as translate } from "../../../../i18n/i18n";
import { perLanguage } from "../../../../i18n/perLanguage";

// The system's way to write a date keeps the time zone that it was made in: it gets the day alone.
const longDateOf = perLanguage(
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
  const then = new Date(time);
  const date = then.toDateString();
  const day = new Date(today);
  if (date === day.toDateString()) return t("history__section__today");
  // The day before, also when a clock change made it longer or shorter.
  day.setDate(day.getDate() - 1);
  if (date === day.toDateString()) return t("history__section__yesterday");
  const thatDay = Date.UTC(then.getFullYear(), then.getMonth(), then.getDate());
  return longDateOf(language).format(thatDay);
}
