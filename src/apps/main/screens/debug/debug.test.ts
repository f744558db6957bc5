import { expect, it } from "vitest";
import { summarizeResults } from "./microphoneTest/summarizeResults";
import { buildNotification, INITIAL_DRAFT } from "./notification/buildNotification";

it("the microphone test's latency statistics exclude rounds without audio", () => {
  const createResult = (latencyMs: number | null) => ({
    round: 1,
    startTime: 1,
    firstRippleTime: null,
    latencyMs,
  });
  expect(summarizeResults([createResult(null)])).toBeNull();
  expect(summarizeResults([createResult(120), createResult(null), createResult(141)])).toEqual({
    count: 2,
    average: 131,
    min: 120,
    max: 141,
  });
});

it("buildNotification returns the same notification for Android and iOS", () => {
  const notification = buildNotification(
    { ...INITIAL_DRAFT, hasButton: false },
    { maxAppVersion: "1.0" },
  );
  expect(notification.android).toEqual(notification.ios);
  expect(notification.android).toEqual({
    display: { title: "New version available!", icon: "confetti" },
    behavior: { closable: false, closeOnAction: false },
    conditions: { maxAppVersion: "1.0" },
  });
});
