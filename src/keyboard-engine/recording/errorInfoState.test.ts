// @vitest-environment jsdom
import { flushSync } from "react-dom";
import { beforeEach, expect, it, vi } from "vitest";
import { mountHook } from "../../../phone/testing/mountHook";
import {
  resetErrorInfo,
  updateErrorInfo,
  useErrorInfoState,
  useInitErrorInfo,
} from "./errorInfoState";

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  return () => vi.useRealTimers();
});

it("takes a notice away three seconds after its last change", () => {
  mountHook(useInitErrorInfo);
  flushSync(() => resetErrorInfo({ message: "Sign in to continue" }));
  vi.advanceTimersByTime(2000);
  flushSync(() => updateErrorInfo({ type: "info" }));
  vi.advanceTimersByTime(2999);
  expect(useErrorInfoState.getState()).toMatchObject({
    type: "info",
    message: "Sign in to continue",
  });
  flushSync(() => vi.advanceTimersByTime(1));
  expect(useErrorInfoState.getState()).toEqual({ timestamp: 0 });
  expect(vi.getTimerCount()).toBe(0);
});

it("takes an old notice away when the keyboard shows again", () => {
  const button = { text: "Open", action: { type: "url", value: "talvoran://login" } } as const;
  resetErrorInfo({ message: "old", button });
  resetErrorInfo({ message: "new" });
  expect(useErrorInfoState.getState()).not.toHaveProperty("button");
  mountHook(useInitErrorInfo).unmount();
  vi.advanceTimersByTime(5000);
  expect(useErrorInfoState.getState().message).toBe("new");
  mountHook(useInitErrorInfo);
  flushSync(() => vi.advanceTimersByTime(3000));
  expect(useErrorInfoState.getState().message).toBeUndefined();
});
