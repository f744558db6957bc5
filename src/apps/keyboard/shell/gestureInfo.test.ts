import { beforeEach, expect, it, vi } from "vitest";
import { useAppOnboardingState } from "../../../foundation/state/appOnboardingState";
import { createGestureInfoStore } from "./gestureInfo";

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

const createTouch = (identifier: number, pageX: number) => ({ identifier, pageX, pageY: 10 });

it("tracks only the first finger during a multi-touch gesture", () => {
  const { getState } = createGestureInfoStore();
  const { startPan, updatePan, endPan } = getState();
  startPan(createTouch(0, 100));
  startPan(createTouch(1, 300));
  updatePan(createTouch(1, 310));
  endPan(createTouch(1, 320));
  expect(getState()).toMatchObject({ touchId: 0, isPanning: true, absoluteX: 100, deltaX: 0 });
  endPan(createTouch(0, 130));
  expect(getState()).toMatchObject({ touchId: null, isPanning: false, deltaX: 30 });
  startPan(createTouch(1, 300));
  expect(getState()).toMatchObject({ touchId: 1, startX: 300, deltaX: 0 });
});

it("isAccidentalTap returns true for quick repeated taps after the first tap has closed the tapped element", () => {
  const { recordDismissTap, startPan, endPan, isAccidentalTap } =
    createGestureInfoStore().getState();
  const tap = (timestamp: number, pageX = 100) => ({ ...createTouch(0, pageX), timestamp });
  recordDismissTap(tap(1000));
  const intendedTaps = [1300, 1600, 1900, 2400].map((timestamp) => {
    const isIntended = !isAccidentalTap(tap(timestamp));
    startPan(tap(timestamp));
    endPan(tap(timestamp));
    return isIntended;
  });
  expect(intendedTaps).toEqual([false, false, false, true]);
  recordDismissTap(tap(3000));
  expect(isAccidentalTap(tap(3100, 150))).toBe(false);
  // A tap with the other thumb must not overwrite the recorded tap.
  recordDismissTap(tap(3050, 300));
  expect(isAccidentalTap(tap(3100))).toBe(true);
});

it("throttles state updates to every 50 ms while a finger is moving", () => {
  const { getState } = createGestureInfoStore();
  const { startPan, updatePan, endPan, deltaXAnim } = getState();
  const reportedDistances: number[] = [];
  deltaXAnim.addListener(({ value }) => reportedDistances.push(value));
  startPan(createTouch(0, 100));
  for (const x of [110, 120, 130]) updatePan(createTouch(0, x));
  expect([reportedDistances, getState().deltaX]).toEqual([[0, 10, 20, 30], 10]);
  vi.advanceTimersByTime(50);
  expect(getState().deltaX).toBe(30);

  // A throttled position update that is still pending when the touch ends must not affect the next
  // touch.
  updatePan(createTouch(0, 140));
  endPan(createTouch(0, 150));
  startPan(createTouch(0, 200));
  vi.advanceTimersByTime(100);
  expect(getState()).toMatchObject({ absoluteX: 200, deltaX: 0 });
});

it("ignores taps in the first 400 ms after the keyboard appears in an onboarding exercise", () => {
  useAppOnboardingState.setState({ currentOnboardingStep: 1 });
  const { isAccidentalTap } = createGestureInfoStore(true).getState();
  // If Android kills the main app during an onboarding exercise, the stored onboarding step remains
  // set. Taps in other apps must still work.
  const stateInOtherApp = createGestureInfoStore(false).getState();
  vi.advanceTimersByTime(390);
  expect(isAccidentalTap(createTouch(0, 100))).toBe(true);
  expect(stateInOtherApp.isAccidentalTap(createTouch(0, 100))).toBe(false);
  vi.advanceTimersByTime(10);
  expect(isAccidentalTap(createTouch(0, 100))).toBe(false);
});
