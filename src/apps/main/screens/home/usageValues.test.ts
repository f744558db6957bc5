// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { useUserUsageTimeValue } from "./usageValues";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test("figures count up from what is shown, also when they change on the way", async () => {
  let target = 600;
  const hook = renderHook(() => useUserUsageTimeValue(target, { startValue: 600, duration: 160 }));
  expect(hook.current).toMatchObject({ currentValue: 600, isAnimating: false });

  // A new figure that is taken back at once has moved nothing.
  for (target of [6600, 600]) hook.render();
  expect(hook.current).toMatchObject({ currentValue: 600, isAnimating: false });

  target = 6600;
  hook.render();
  // The first frame starts the clock.
  await vi.advanceTimersByTimeAsync(16);
  expect(hook.current).toMatchObject({ currentValue: 600, isAnimating: true });
  await vi.advanceTimersByTimeAsync(80);
  // Halfway in time, an eighth of the way is left.
  expect(hook.current.currentValue).toBe(5850);

  target = 0;
  hook.render();
  expect(hook.current.currentValue).toBe(5850);
  await vi.advanceTimersByTimeAsync(176);
  expect(hook.current).toEqual({
    currentValue: 0,
    displayValue: { parts: [{ prefix: "", value: "0", unit: " min" }] },
    isAnimating: false,
  });
});
