import { beforeEach, expect, it, vi } from "vitest";
import { useAppOnboardingState } from "../../../foundation/state/appOnboardingState";
import { createGestureInfoStore } from "./gestureInfo";

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

const at = (identifier: number, pageX: number) => ({ identifier, pageX, pageY: 10 });

it("follows the first finger alone, and the next one once that has lifted", () => {
  const { getState } = createGestureInfoStore();
  const { startPan, updatePan, endPan } = getState();
  startPan(at(0, 100));
  startPan(at(1, 300));
  updatePan(at(1, 310));
  endPan(at(1, 320));
  expect(getState()).toMatchObject({ touchId: 0, isPanning: true, absoluteX: 100, deltaX: 0 });
  endPan(at(0, 130));
  expect(getState()).toMatchObject({ touchId: null, isPanning: false, deltaX: 30 });
  startPan(at(1, 300));
  expect(getState()).toMatchObject({ touchId: 1, startX: 300, deltaX: 0 });
});

it("takes no tap for meant that goes on where the first one has taken something away", () => {
  const { recordDismissTap, startPan, endPan, isSecondTap } = createGestureInfoStore().getState();
  const tap = (timestamp: number, pageX = 100) => ({ ...at(0, pageX), timestamp });
  recordDismissTap(tap(1000));
  const meant = [1300, 1600, 1900, 2400].map((time) => {
    const isMeant = !isSecondTap(tap(time));
    startPan(tap(time));
    endPan(tap(time));
    return isMeant;
  });
  expect(meant).toEqual([false, false, false, true]);
  recordDismissTap(tap(3000));
  expect(isSecondTap(tap(3100, 150))).toBe(false);
  // The other thumb lifts in between.
  recordDismissTap(tap(3050, 300));
  expect(isSecondTap(tap(3100))).toBe(true);
});

it("tells every move at once, and the position at most every 50 ms", () => {
  const { getState } = createGestureInfoStore();
  const { startPan, updatePan, endPan, deltaXAnim } = getState();
  const moves: number[] = [];
  deltaXAnim.addListener(({ value }) => moves.push(value));
  startPan(at(0, 100));
  for (const x of [110, 120, 130]) updatePan(at(0, x));
  expect([moves, getState().deltaX]).toEqual([[0, 10, 20, 30], 10]);
  vi.advanceTimersByTime(50);
  expect(getState().deltaX).toBe(30);

  // A position that still waits belongs to the touch that has ended.
  updatePan(at(0, 140));
  endPan(at(0, 150));
  startPan(at(0, 200));
  vi.advanceTimersByTime(100);
  expect(getState()).toMatchObject({ absoluteX: 200, deltaX: 0 });
});

it("comes up under no finger that has gone on to an exercise", () => {
  useAppOnboardingState.setState({ currentOnboardingStep: 1 });
  const { isSecondTap } = createGestureInfoStore(true).getState();
  // The phone may have ended Talvoran in the middle of one.
  const elsewhere = createGestureInfoStore(false).getState();
  vi.advanceTimersByTime(390);
  expect(isSecondTap(at(0, 100))).toBe(true);
  expect(elsewhere.isSecondTap(at(0, 100))).toBe(false);
  vi.advanceTimersByTime(10);
  expect(isSecondTap(at(0, 100))).toBe(false);
});
