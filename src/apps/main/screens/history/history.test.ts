import { afterEach, expect, it, vi } from "vitest";
import { formatClock } from "./formatClock";
import { formatSectionTitle } from "./formatSectionTitle";
import { type HistoryItemState, historyItemStatus } from "./historyItemStatus";
import { stepAfterChoice } from "./keepHistory";

afterEach(() => vi.unstubAllEnvs());

const row = (status: HistoryItemState["status"], refined_text = ""): HistoryItemState => ({
  status,
  refined_text,
});

it.each([
  [row("transcript", "Hello."), "Hello.", ""],
  [row("transcript"), "Audio is silent.", "isEmpty"],
  [row(null), "Audio is silent.", "isEmpty"],
  [row("error"), "Your transcription was interrupted.", "isError"],
  [row("error", "Hello."), "Your transcription was interrupted.", "isError"],
  [row("dismissed"), "The transcription was dismissed.", "isDismissed"],
])("a row with %j says %j", (row, content, what) => {
  const { content: shown, ...flags } = historyItemStatus(false, row);
  expect(shown).toBe(content);
  expect(Object.entries(flags).flatMap(([name, isSo]) => (isSo ? name : []))).toEqual(
    what ? [what] : [],
  );
  expect(historyItemStatus(true, row)).toMatchObject({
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
])("from %d to %d: %s, and nothing is asked where nothing is lost", (current, chosen, step) => {
  expect(stepAfterChoice(current, chosen, true)).toBe(step);
  expect(stepAfterChoice(current, chosen, false)).toBe(step === "nothing" ? step : "apply");
});

it.each([
  ["Wed Jan 07 2026", "history__section__today"],
  ["Tue Jan 06 2026", "history__section__yesterday"],
  ["Mon Jan 05 2026", "January 5, 2026"],
])("on 7 January a day of %s is called %s", (date, title) => {
  expect(formatSectionTitle(date, (key) => key, "Wed Jan 07 2026")).toBe(title);
});

// The days after the nights of 23 and 25 hours.
it.each([
  ["Sun Mar 29 2026", "Mon Mar 30 2026"],
  ["Sun Oct 25 2026", "Mon Oct 26 2026"],
])("%s is the day before %s", (date, today) => {
  vi.stubEnv("TZ", "Europe/Berlin");
  expect(formatSectionTitle(date, (key) => key, today)).toBe("history__section__yesterday");
});

it.each([
  [0, "12:05 AM"],
  [11, "11:05 AM"],
  [12, "12:05 PM"],
  [21, "09:05 PM"],
])("five past %d is %s", (hour, text) => {
  expect(formatClock(new Date(2026, 0, 7, hour, 5))).toBe(text);
});
