// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from "vitest";
import { renderHook } from "../../../phone/testing/renderHook";
import { throttle } from "./throttle";
import { useThrottle } from "./useThrottle";

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  return () => vi.useRealTimers();
});

const every50 = Array.from({ length: 20 }, (_, index) => index * 50);

it.each([
  [
    "drops calls during the wait time if `trailing` is false",
    200,
    { trailing: false },
    [0, 50, 150, 250],
    ["0@0", "250@250"],
  ],
  [
    "runs once per wait time during continuous calls if `trailing` is false",
    200,
    { trailing: false },
    every50,
    ["0@0", "200@200", "400@400", "600@600", "800@800"],
  ],
  [
    "runs the last call of a burst at the end of the wait time",
    50,
    {},
    [0, 10, 30, 60],
    ["0@0", "30@50", "60@100"],
  ],
  [
    "delays the first call by the wait time if `leading` is false",
    50,
    { leading: false },
    [10, 20],
    ["20@60"],
  ],
])("throttle() %s", (_, waitMs, options, callTimes, expectedRuns) => {
  const actualRuns: string[] = [];
  const start = Date.now();
  const throttled = throttle(
    (callTime: number) => actualRuns.push(`${callTime}@${Date.now() - start}`),
    waitMs,
    options,
  );
  for (const callTime of callTimes) setTimeout(() => throttled(callTime), callTime);
  vi.advanceTimersByTime(2000);
  expect(actualRuns).toEqual(expectedRuns);
});

it("throttle() enforces the wait time even if the device's clock changes", () => {
  const callback = vi.fn();
  const throttled = throttle(callback, 200, { trailing: false });
  throttled();
  vi.setSystemTime(2_000_000);
  throttled();
  expect(callback).toHaveBeenCalledTimes(1);
  vi.setSystemTime(0);
  vi.advanceTimersByTime(200);
  throttled();
  expect(callback).toHaveBeenCalledTimes(2);
});

it("useThrottle() enforces the wait time across re-renders", () => {
  const runs: unknown[][] = [];
  let name = "first";
  let waitMs = 200;
  const hook = renderHook(() => {
    const renderedName = name;
    return useThrottle((...args: unknown[]) => runs.push([renderedName, ...args]), waitMs, {
      trailing: false,
    });
  });
  const press = () => (hook.current as (event: string) => void)("event");
  press();
  name = "second";
  hook.render();
  vi.advanceTimersByTime(100);
  press();
  expect(runs).toEqual([["first"]]);
  vi.advanceTimersByTime(100);
  press();
  waitMs = 300;
  hook.render();
  press();
  expect(runs).toEqual([["first"], ["second"], ["second"]]);
});
