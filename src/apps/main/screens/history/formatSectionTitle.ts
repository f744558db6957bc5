import type { t as translate } from "../../../../i18n/i18n";
import { perLanguage } from "../../../../i18n/perLanguage";

const longDateOf = perLanguage(
  (locale) => new Intl.DateTimeFormat(locale, { month: "long", day: "numeric", year: "numeric" }),
);

/** The day of a time, as somebody calls it at another time, today. */
export function formatSectionTitle(
  time: number,
  today: number,
  t: typeof translate,
  language: string,
): string {
  const date = new Date(time).toDateString();
  const day = new Date(today);
  if (date === day.toDateString()) return t("history__section__today");
  // The day before, also when a clock change made it longer or shorter.
  day.setDate(day.getDate() - 1);
  if (date === day.toDateString()) return t("history__section__yesterday");
  return longDateOf(language).format(time);
}
