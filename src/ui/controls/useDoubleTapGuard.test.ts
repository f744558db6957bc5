// @vitest-environment jsdom
import type { GestureResponderEvent } from "react-native";
import { afterEach, expect, it, vi } from "vitest";
import { advanceTime } from "../../../phone/testing/fakeTime";
import { renderHook } from "../../../phone/testing/renderHook";
import { TestPhone } from "../../../phone/testing/TestPhone";

afterEach(() => void vi.useRealTimers());

const fingerTouch = { changedTouches: [{ pageX: 100, pageY: 100 }] };

it.each([
  ["the second tap of two, of which the first was in another app", 200, fingerTouch, 0],
  ["a tap on what came with the app", 600, fingerTouch, 1],
  ["a screen reader, which has no finger", 200, {}, 1],
])("hears %s, %i ms after the app came: %o", async (_, delayMs, touch, expectedPresses) => {
  vi.useFakeTimers();
  const phone = new TestPhone();
  const { useDoubleTapGuard } = await phone.loadInApp("main", () => import("./useDoubleTapGuard"));
  const onPress = vi.fn();
  const press = renderHook(() => useDoubleTapGuard(onPress));
  phone.show("main");
  await advanceTime(delayMs);
  press.current({ nativeEvent: { ...touch, timestamp: 1 } } as unknown as GestureResponderEvent);
  expect(onPress).toHaveBeenCalledTimes(expectedPresses);
});
