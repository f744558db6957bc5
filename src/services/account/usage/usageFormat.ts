import { memoizeByLanguage } from "../../../i18n/memoizeByLanguage";

export interface UsageTimePart {
  value: string;
  /** Text before the value, including whitespace: "saa " in Swahili. */
  prefix: string;
  /** Text after the value, including whitespace: " hr" in English. */
  unit: string;
}

const MAX_DISPLAYED_HOURS = 999_999;

const unitFormatters = {
  hour: memoizeByLanguage(
    (locale) => new Intl.NumberFormat(locale, { style: "unit", unit: "hour" }),
  ),
  minute: memoizeByLanguage(
    (locale) => new Intl.NumberFormat(locale, { style: "unit", unit: "minute" }),
  ),
};

/**
 * Formats a duration. Returns values and units separately, because screens show them in different
 * font sizes.
 */
export function formatTimeForSeparateRendering(
  seconds: number,
  language = "en",
): { parts: UsageTimePart[] } {
  const createTimePart = (amount: number, unit: keyof typeof unitFormatters): UsageTimePart => {
    const text = unitFormatters[unit](language).format(amount);
    const [value = text] = text.match(/\d(.*\d)?/) ?? [];
    const [prefix = "", suffix = ""] = text.split(value);
    return { prefix, value: amount < MAX_DISPLAYED_HOURS ? value : `${value}+`, unit: suffix };
  };
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);
  if (hours < 1) return { parts: [createTimePart(minutes, "minute")] };
  if (hours < 24)
    return { parts: [createTimePart(hours, "hour"), createTimePart(minutes % 60, "minute")] };
  return { parts: [createTimePart(Math.min(hours, MAX_DISPLAYED_HOURS), "hour")] };
}

const NUMBER_ABBREVIATIONS = [
  { size: 1e9, letter: "B" },
  { size: 1e6, letter: "M" },
  { size: 1e3, letter: "K" },
];

/**
 * Formats a number. Numbers from 1000 on get an abbreviated unit, such as "12.3K". Uses the
 * separators of `locale`, or of the device's language by default.
 */
export function formatUsageNumber(value: number, locale?: string): string {
  const roundedValue = Math.round(value);
  const unit = NUMBER_ABBREVIATIONS.find(({ size }) => roundedValue >= size);
  if (!unit) return `${roundedValue}`;
  // Always use Latin digits, to match the numbers without a unit.
  const formatter = new Intl.NumberFormat(locale, { numberingSystem: "latn" });
  return formatter.format(Math.round(roundedValue / (unit.size / 10)) / 10) + unit.letter;
}
