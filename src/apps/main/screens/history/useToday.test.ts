// @vitest-environment jsdom
import { expect, it, onTestFinished, vi } from "vitest";
import { FAKE_APP_TIMERS } from "../../../../../phone/testing/fakeTime";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { useToday } from "./useToday";

it("the current day changes at midnight even if the device's clock was set back before", async () => {
  vi.useFakeTimers(FAKE_APP_TIMERS);
  onTestFinished(() => void vi.useRealTimers());
  vi.setSystemTime(new Date(2026, 0, 7, 23, 30));
  const hook = renderHook(useToday);
  vi.setSystemTime(new Date(2026, 0, 7, 23, 29));
  vi.advanceTimersByTime(32 * 60_000);
  await expect.poll(() => new Date(hook.current).getDate()).toBe(8);
});
