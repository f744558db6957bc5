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
    "drops what comes in an open window",
    200,
    { trailing: false },
    [0, 50, 150, 250],
    ["0@0", "250@250"],
  ],
  [
    "runs once per window under a steady stream",
    200,
    { trailing: false },
    every50,
    ["0@0", "200@200", "400@400", "600@600", "800@800"],
  ],
  [
    "runs the last call at the window's end, which opens the next",
    50,
    {},
    [0, 10, 30, 60],
    ["0@0", "30@50", "60@100"],
  ],
  ["starts late without a leading edge", 50, { leading: false }, [10, 20], ["20@60"]],
])("%s", (_, window, options, calls, runs) => {
  const seen: string[] = [];
  const start = Date.now();
  const throttled = throttle(
    (call: number) => seen.push(`${call}@${Date.now() - start}`),
    window,
    options,
  );
  for (const call of calls) setTimeout(() => throttled(call), call);
  vi.advanceTimersByTime(2000);
  expect(seen).toEqual(runs);
});

it("counts on, whatever is done to the phone's clock", () => {
  const run = vi.fn();
  const throttled = throttle(run, 200, { trailing: false });
  throttled();
  vi.setSystemTime(2_000_000);
  throttled();
  expect(run).toHaveBeenCalledTimes(1);
  vi.setSystemTime(0);
  vi.advanceTimersByTime(200);
  throttled();
  expect(run).toHaveBeenCalledTimes(2);
});

it("keeps a component's window over its renders, and runs the newest handler", () => {
  const runs: unknown[][] = [];
  let name = "first";
  let window = 200;
  const hook = renderHook(() => {
    const own = name;
    return useThrottle((...args: unknown[]) => runs.push([own, ...args]), window, {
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
  window = 300;
  hook.render();
  press();
  expect(runs).toEqual([["first"], ["second"], ["second"]]);
});
