import { perLanguage } from "../../../../i18n/perLanguage";

const MINUTE = "59";

const hoursOf = perLanguage((locale) => {
  const format = new Intl.DateTimeFormat(locale, {
    hour: "2-digit",
    minute: "2-digit",
    timeZone: "UTC",
  });
  return Array.from({ length: 24 }, (_, hour) =>
    format.format(Date.UTC(2000, 0, 1, hour, Number(MINUTE))),
  );
});

/**
 * As in "09:05 PM" or "21:05". Only the hours are the system's, each written once:
 * its way for every time would be the slowest part of a row.
 */
export function formatClock(time: Date, language: string): string {
  const hour = hoursOf(language)[time.getHours()] ?? "";
  return hour.replace(MINUTE, String(time.getMinutes()).padStart(2, "0"));
}
