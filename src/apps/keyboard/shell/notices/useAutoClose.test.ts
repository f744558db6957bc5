// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { useAutoClose } from "./useAutoClose";

it("restarts the auto-close timer for a new message, but not when the same message re-renders", () => {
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
