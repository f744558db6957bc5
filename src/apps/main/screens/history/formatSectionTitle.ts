import type { t as translate } from "../../../../i18n/i18n";

const LONG_DATE = new Intl.DateTimeFormat("en-US", {
  month: "long",
  day: "numeric",
  year: "numeric",
});

/** Both dates as in "Wed Jan 07 2026". */
export function formatSectionTitle(date: string, t: typeof translate, today: string): string {
  if (date === today) return t("history__section__today");
  const yesterday = new Date(today);
  // The day before, also when a clock change made it longer or shorter.
  yesterday.setDate(yesterday.getDate() - 1);
  if (date === yesterday.toDateString()) return t("history__section__yesterday");
  return LONG_DATE.format(new Date(date));
}
