import { expect, it } from "vitest";
import { summaryOf } from "./microphoneTest/summaryOf";
import { buildNotification, FIRST_DRAFT } from "./notification/buildNotification";

it("counts only the rounds that heard something", () => {
  const round = (latencyMs: number | null) => ({
    round: 1,
    startTime: 1,
    firstRippleTime: null,
    latencyMs,
  });
  expect(summaryOf([round(null)])).toBeNull();
  expect(summaryOf([round(120), round(null), round(141)])).toEqual({
    count: 2,
    average: 131,
    min: 120,
    max: 141,
  });
});

it("builds a notice for both kinds of phone, without what was switched off", () => {
  const notice = buildNotification({ ...FIRST_DRAFT, hasButton: false }, { maxAppVersion: "1.0" });
  expect(notice.android).toEqual(notice.ios);
  expect(notice.android).toEqual({
    display: { title: "New version available!", icon: "confetti" },
    behavior: { closable: false, closeOnAction: false },
    conditions: { maxAppVersion: "1.0" },
  });
});
