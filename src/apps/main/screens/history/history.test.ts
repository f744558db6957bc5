import { afterEach, expect, it, vi } from "vitest";
import englishTexts from "../../../../locales/main/en.json";
import { formatSectionTitle } from "./formatSectionTitle";
import { formatTimeOfDay } from "./formatTimeOfDay";
import { getHistoryItemStatus, type HistoryItemFields } from "./getHistoryItemStatus";
import { resolveRetentionChange } from "./historyRetention";

afterEach(() => vi.unstubAllEnvs());

const createRow = (status: HistoryItemFields["status"], refined_text = ""): HistoryItemFields => ({
  status,
  refined_text,
});

it.each([
  [createRow("transcript", "Hello."), undefined, ""],
  [createRow("transcript"), "Audio is silent.", "isEmpty"],
  [createRow(null), "Audio is silent.", "isEmpty"],
  [createRow("error"), "Your transcription was interrupted.", "isError"],
  [createRow("error", "Hello."), "Your transcription was interrupted.", "isError"],
  [createRow("dismissed"), "The transcription was dismissed.", "isDismissed"],
])("a history row with %j displays the message %j", (row, text, expectedFlag) => {
  const { message, ...flags } = getHistoryItemStatus(false, row);
  expect(englishTexts[message as keyof typeof englishTexts]).toBe(text);
  expect(Object.entries(flags).flatMap(([name, isSet]) => (isSet ? name : []))).toEqual(
    expectedFlag ? [expectedFlag] : [],
  );
  expect(getHistoryItemStatus(true, row)).toMatchObject({
    isEmpty: false,
    isError: false,
    isDismissed: false,
  });
});

const DAY = 86_400_000;
const [FOREVER, NEVER, WEEK, MONTH] = [-1, 0, 7 * DAY, 30 * DAY] as const;

it.each([
  [FOREVER, FOREVER, "nothing"],
  [FOREVER, WEEK, "askToDeleteOld"],
  [FOREVER, NEVER, "askToTurnOff"],
  [WEEK, MONTH, "apply"],
  [WEEK, FOREVER, "apply"],
  [NEVER, DAY, "apply"],
  [MONTH, DAY, "askToDeleteOld"],
  [DAY, NEVER, "askToTurnOff"],
])(
  'resolveRetentionChange(%d, %d) returns "%s" if the history contains dictations',
  (current, chosen, step) => {
    expect(resolveRetentionChange(current, chosen, true)).toBe(step);
    expect(resolveRetentionChange(current, chosen, false)).toBe(
      step === "nothing" ? step : "apply",
    );
  },
);

const getNoon = (date: string) => new Date(`${date}T12:00`).getTime();
const getSectionTitle = (date: string, today: string, language = "en") =>
  formatSectionTitle(getNoon(date), getNoon(today), (key) => key, language);

it.each([
  ["2026-01-07", "history__section__today"],
  ["2026-01-06", "history__section__yesterday"],
  ["2026-01-05", "January 5, 2026"],
])("on January 7, the history heading for dictations from %s is %s", (date, title) => {
  expect(getSectionTitle(date, "2026-01-07")).toBe(title);
});

// In Berlin, daylight-saving time starts or ends on the dates in the first column, so these days
// have 23 or 25 hours.
it.each([
  ["2026-03-29", "2026-03-30"],
  ["2026-10-25", "2026-10-26"],
])(
  'the history heading for dictations from %s is "Yesterday" on %s, despite the daylight saving change',
  (date, today) => {
    vi.stubEnv("TZ", "Europe/Berlin");
    expect(getSectionTitle(date, today)).toBe("history__section__yesterday");
  },
);

// Noon in at least one of these time zones falls on a different date in the computer's own time
// zone.
it("date headings in the history use the new time zone after the device's time zone has changed", () => {
  for (const zone of ["Pacific/Kiritimati", "Pacific/Pago_Pago"]) {
    vi.stubEnv("TZ", zone);
    expect(getSectionTitle("2026-12-17", "2027-01-07")).toBe("December 17, 2026");
  }
});

it.each([
  ["en-GB", "December 17, 2026", "12:05 AM", "09:05 PM"],
  ["de", "17. Dezember 2026", "00:05", "21:05"],
  ["fa", "26 آذر 1405", "00:05", "21:05"],
  ["hi", "17 दिसंबर 2026", "12:05 am", "09:05 pm"],
  ["sr", "17. decembar 2026.", "00:05", "21:05"],
])("formats dates and times in the language %s: %s, %s, %s", (language, date, morning, evening) => {
  expect(getSectionTitle("2026-12-17", "2027-01-07", language)).toBe(date);
  const formatHour = (hour: number) => formatTimeOfDay(new Date(2026, 0, 7, hour, 5), language);
  expect([formatHour(0), formatHour(21)]).toEqual([morning, evening]);
});
