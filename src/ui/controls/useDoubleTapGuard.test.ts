// @vitest-environment jsdom
import type { GestureResponderEvent } from "react-native";
import { afterEach, expect, it, vi } from "vitest";
import { advanceTime } from "../../../phone/testing/fakeTime";
import { renderHook } from "../../../phone/testing/renderHook";
import { TestPhone } from "../../../phone/testing/TestPhone";

afterEach(() => void vi.useRealTimers());

const fingerTouch = { changedTouches: [{ pageX: 100, pageY: 100 }] };

it.each([
  ["ignores a tap 200 ms after the app came to the foreground", 200, fingerTouch, 0],
  ["accepts a tap 600 ms after the app came to the foreground", 600, fingerTouch, 1],
  ["accepts a screen reader's press 200 ms after the app came to the foreground", 200, {}, 1],
])("%s", async (_, delayMs, touch, expectedPresses) => {
  vi.useFakeTimers();
  const phone = new TestPhone();
  const { useDoubleTapGuard } = await phone.loadInApp("main", () => import("./useDoubleTapGuard"));
  const onPress = vi.fn();
  const press = renderHook(() => useDoubleTapGuard(onPress));
  phone.showApp("main");
  await advanceTime(delayMs);
  press.current({ nativeEvent: { ...touch, timestamp: 1 } } as unknown as GestureResponderEvent);
  expect(onPress).toHaveBeenCalledTimes(expectedPresses);
});
