// @vitest-environment jsdom
import { flushSync } from "react-dom";
import { AccessibilityInfo } from "react-native";
import { beforeEach, expect, it, vi } from "vitest";
import { renderHook } from "../../../phone/testing/renderHook";
import { type Notice, showNotice, useInitNotice, useNoticeState } from "./notice";

const getNotice = () => useNoticeState.getState().notice;
const ERROR_NOTICE: Notice = { kind: "error", message: "Sign in to continue" };

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

it("hides a notice after three seconds, even if it has replaced an earlier notice", () => {
  renderHook(useInitNotice);
  flushSync(() => showNotice(ERROR_NOTICE));
  vi.advanceTimersByTime(2000);
  flushSync(() => showNotice(ERROR_NOTICE));
  vi.advanceTimersByTime(2999);
  expect(getNotice()).toEqual(ERROR_NOTICE);
  flushSync(() => vi.advanceTimersByTime(1));
  expect(getNotice()).toBeNull();
  expect(vi.getTimerCount()).toBe(0);
});

it("when the keyboard is reopened, the current notice stays visible for another three seconds", () => {
  showNotice(ERROR_NOTICE);
  renderHook(useInitNotice).unmount();
  vi.advanceTimersByTime(5000);
  expect(getNotice()).toEqual(ERROR_NOTICE);
  renderHook(useInitNotice);
  flushSync(() => vi.advanceTimersByTime(3000));
  expect(getNotice()).toBeNull();
});

it("shows notices for longer if the user has set a longer timeout in Android's accessibility settings", async () => {
  vi.spyOn(AccessibilityInfo, "getRecommendedTimeoutMillis").mockResolvedValue(10_000);
  renderHook(useInitNotice);
  flushSync(() => showNotice(ERROR_NOTICE));
  await vi.advanceTimersByTimeAsync(9999);
  expect(getNotice()).toEqual(ERROR_NOTICE);
  await vi.advanceTimersByTimeAsync(1);
  expect(getNotice()).toBeNull();
});
