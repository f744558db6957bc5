// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { useAutoClose } from "./useAutoClose";

it("closes each message after its full duration, even if it re-renders or replaces another message", () => {
  vi.useFakeTimers();
  const onClose = vi.fn();
  let behavior = { duration: 5000 };
  const hook = renderHook(() => useAutoClose(behavior, onClose));
  vi.advanceTimersByTime(4000);
  behavior = { duration: 5000 };
  hook.render();
  vi.advanceTimersByTime(4000);
  hook.render();
  expect(onClose).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(onClose).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
