import { memoizeByLanguage } from "../../../../i18n/memoizeByLanguage";

const PLACEHOLDER_MINUTE = "59";

const getHourTemplates = memoizeByLanguage((locale) => {
  const formatter = new Intl.DateTimeFormat(locale, {
    hour: "2-digit",
    minute: "2-digit",
    timeZone: "UTC",
  });
  return Array.from({ length: 24 }, (_, hour) =>
    formatter.format(Date.UTC(2000, 0, 1, hour, Number(PLACEHOLDER_MINUTE))),
  );
});

/**
 * Formats a time like "09:05 PM" or "21:05". Uses a cached template for each hour, because calling
 * the system's formatter for every row would be the slowest part of rendering the list.
 */
export function formatTimeOfDay(time: Date, language: string): string {
  const hourTemplate = getHourTemplates(language)[time.getHours()] ?? "";
  return hourTemplate.replace(PLACEHOLDER_MINUTE, String(time.getMinutes()).padStart(2, "0"));
}
