// @vitest-environment jsdom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { useAccessibilityState } from "../../../../foundation/state/accessibilityState";
import { useUserUsageTimeValue } from "./usageValues";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test("when the target value changes, the usage counter's animation continues from the displayed value", async () => {
  let target = 600;
  const hook = renderHook(() => useUserUsageTimeValue(target, { startValue: 600, duration: 160 }));
  expect(hook.current).toMatchObject({ currentValue: 600, isAnimating: false });

  // Changing the target and immediately changing it back doesn't start an animation.
  for (target of [6600, 600]) hook.render();
  expect(hook.current).toMatchObject({ currentValue: 600, isAnimating: false });

  target = 6600;
  hook.render();
  // The animation starts at the first frame, so the value hasn't changed yet.
  await vi.advanceTimersByTimeAsync(16);
  expect(hook.current).toMatchObject({ currentValue: 600, isAnimating: true });
  await vi.advanceTimersByTimeAsync(80);
  // The animation slows down towards the end: after half of its duration, only an eighth of the
  // distance is left.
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

test("the usage counter shows a new value without animation when Android's animations are turned off", async () => {
  useAccessibilityState.setState({ isMotionReduced: true });
  onTestFinished(() => useAccessibilityState.setState({ isMotionReduced: false }));
  const displayedValues = new Set<number>();
  let target = 600;
  const hook = renderHook(() => {
    displayedValues.add(useUserUsageTimeValue(target, { startValue: 600 }).currentValue);
  });
  target = 6600;
  hook.render();
  await vi.advanceTimersByTimeAsync(500);
  await expect.poll(() => [...displayedValues]).toEqual([600, 6600]);
});
