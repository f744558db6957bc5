export interface UsageTimePart {
  value: number | string;
  unit: "hr" | "min";
}

const MOST_HOURS = 999_999;

/** Value and unit apart, since screens draw them in different sizes. */
export function formatTimeForSeparateRendering(seconds: number): { parts: UsageTimePart[] } {
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);
  if (hours < 1) return { parts: [{ value: minutes, unit: "min" }] };
  if (hours < 24) {
    return {
      parts: [
        { value: hours, unit: "hr" },
        { value: minutes % 60, unit: "min" },
      ],
    };
  }
  const value = hours < MOST_HOURS ? hours.toLocaleString("en-US") : "999,999+";
  return { parts: [{ value, unit: "hr" }] };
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
