import { perLanguage } from "../../../i18n/perLanguage";

export interface UsageTimePart {
  value: string;
  /** What stands around the figure, blanks included: " hr", or "saa " in front. */
  before: string;
  unit: string;
}

const MOST_HOURS = 999_999;

const writers = {
  hour: perLanguage((locale) => new Intl.NumberFormat(locale, { style: "unit", unit: "hour" })),
  minute: perLanguage((locale) => new Intl.NumberFormat(locale, { style: "unit", unit: "minute" })),
};

/** Value and unit apart, since screens draw them in different sizes. */
export function formatTimeForSeparateRendering(
  seconds: number,
  language = "en",
): { parts: UsageTimePart[] } {
  const write = (amount: number, unit: keyof typeof writers): UsageTimePart => {
    const text = writers[unit](language).format(amount);
    const [value = text] = text.match(/\d(.*\d)?/) ?? [];
    const [before = "", after = ""] = text.split(value);
    return { before, value: amount < MOST_HOURS ? value : `${value}+`, unit: after };
  };
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);
  if (hours < 1) return { parts: [write(minutes, "minute")] };
  if (hours < 24) return { parts: [write(hours, "hour"), write(minutes % 60, "minute")] };
  return { parts: [write(Math.min(hours, MOST_HOURS), "hour")] };
}

const UNITS = [
  { size: 1e9, letter: "B" },
  { size: 1e6, letter: "M" },
  { size: 1e3, letter: "K" },
];

/** "12.3K", with the separators of the phone's language. */
export function formatUsageNumber(value: number, locale?: string): string {
  const whole = Math.round(value);
  const unit = UNITS.find(({ size }) => whole >= size);
  if (!unit) return `${whole}`;
  // Latin digits, as in the numbers without a unit.
  const format = new Intl.NumberFormat(locale, { numberingSystem: "latn" });
  return format.format(Math.round(whole / (unit.size / 10)) / 10) + unit.letter;
}
