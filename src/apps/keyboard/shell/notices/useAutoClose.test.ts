// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { useAutoClose } from "./useAutoClose";

it("gives each message its whole time, however often it is drawn", () => {
  vi.useFakeTimers();
  const close = vi.fn();
  let behavior = { duration: 5000 };
  const toast = renderHook(() => useAutoClose(behavior, close));
  vi.advanceTimersByTime(4000);
  behavior = { duration: 5000 };
  toast.render();
  vi.advanceTimersByTime(4000);
  toast.render();
  expect(close).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(close).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
