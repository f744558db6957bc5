// @vitest-environment jsdom
import type { GestureResponderEvent } from "react-native";
import { afterEach, expect, it, vi } from "vitest";
import { advanceTime } from "../../../phone/testing/fakeTime";
import { TestPhone } from "../../../phone/testing/phone";
import { renderHook } from "../../../phone/testing/renderHook";

afterEach(() => void vi.useRealTimers());

const finger = { changedTouches: [{ pageX: 100, pageY: 100 }] };

it.each([
  ["the second tap of two, of which the first was in another app", 200, finger, 0],
  ["a tap on what came with the app", 600, finger, 1],
  ["a screen reader, which has no finger", 200, {}, 1],
])("hears %s, %i ms after the app came: %o", async (_, after, touch, presses) => {
  vi.useFakeTimers();
  const phone = new TestPhone();
  const { useDoubleTapGuard } = await phone.run("main", () => import("./useDoubleTapGuard"));
  const onPress = vi.fn();
  const press = renderHook(() => useDoubleTapGuard(onPress));
  phone.show("main");
  await advanceTime(after);
  press.current({ nativeEvent: { ...touch, timestamp: 1 } } as unknown as GestureResponderEvent);
  expect(onPress).toHaveBeenCalledTimes(presses);
});
