import { expect, test } from "vitest";
import { formatTimeForSeparateRendering, formatUsageNumber } from "./usageFormat";

const formatTime = (seconds: number, language?: string) =>
  formatTimeForSeparateRendering(seconds, language)
    .parts.map(({ prefix, value, unit }) => prefix + value + unit)
    .join(" ");

test.each([
  [59, "0 min"],
  [3_599, "59 min"],
  [3_600, "1 hr 0 min"],
  [86_399, "23 hr 59 min"],
  [86_400, "24 hr"],
  [6_000_000, "1,666 hr"],
  [999_998 * 3600, "999,998 hr"],
  [999_999 * 3600, "999,999+ hr"],
])("formats %d seconds as %s", (seconds, text) => {
  expect(formatTime(seconds)).toBe(text);
});

test.each([
  ["de", "5 Std. 43 Min.", "1.250 Std."],
  ["ja", "5 時間 43 分", "1,250 時間"],
  ["ko", "5시간 43분", "1,250시간"],
  ["ar-EG", "5 س 43 د", "1,250 س"],
  ["sw", "saa 5 dakika 43", "saa 1,250"],
])('formats durations in the language %s, such as "%s" and "%s"', (language, short, long) => {
  expect(formatTime(20_580, language)).toBe(short);
  expect(formatTime(4_500_000, language)).toBe(long);
});

test.each([
  [0, "en-US", "0"],
  [999.4, "en-US", "999"],
  [999.5, "en-US", "1K"],
  [1_049, "en-US", "1K"],
  [1_050, "en-US", "1.1K"],
  [12_345, "de-DE", "12,3K"],
  [12_345, "ar-EG", "12.3K"],
  // The unit is chosen before rounding, so the result is "1,000K" instead of "1M".
  [999_950, "en-US", "1,000K"],
  [1_000_000, "en-US", "1M"],
  [2_340_000_000, "en-US", "2.3B"],
])("formats the number %d for the locale %s as %s", (value, locale, text) => {
  expect(formatUsageNumber(value, locale)).toBe(text);
});
