import { beforeEach, expect, it, vi } from "vitest";
import { createGestureInfoStore } from "../gestureInfo";
import { createSwipeInfo } from "../swipeInfo";
import { Pager } from "./Pager";

const WIDTH = 400;

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  return () => vi.useRealTimers();
});

/**
 * Creates a pager with a simulated finger. The fake clock advances only while the finger moves or a
 * page change is animated.
 */
function openPager(pageCount: number, { store, actions: swipeActions } = createSwipeInfo()) {
  const gestureStore = createGestureInfoStore();
  let isBlocked = false;
  const pager = new Pager({
    pageCount,
    initialPage: 0,
    width: WIDTH,
    swipeActions,
    isPagingBlocked: () => isBlocked,
    onPageChange: () => {},
  });
  pager.subscribeToGestures(gestureStore);
  const { startPan, updatePan, endPan, cancelPan } = gestureStore.getState();
  let x = 200;
  let timestamp = 1000;
  const touch = () => ({ identifier: 0, pageX: x, pageY: 0, timestamp });
  return {
    swipeActions,
    getCurrentPage: () => store.getState().currentIndex,
    /** Returns how far the visible page has moved from its resting position. */
    getOffset: () => Number(JSON.stringify(pager.trackOffset)) + WIDTH,
    setBlocked(value: boolean) {
      isBlocked = value;
    },
    press() {
      x = 200;
      startPan(touch());
    },
    drag(distance: number, duration = 300, deliveredAfter = duration) {
      vi.advanceTimersByTime(deliveredAfter);
      timestamp += duration;
      x += distance;
      updatePan(touch());
    },
    release: () => endPan(touch()),
    cancel: () => cancelPan(touch()),
    finishAnimation: () => vi.advanceTimersByTime(1000),
  };
}

it.each([
  { pages: 3, distance: -200, duration: 600, shows: 1, rule: "long enough" },
  {
    pages: 3,
    distance: 200,
    duration: 600,
    shows: 2,
    rule: "wraps around to the last page",
  },
  {
    pages: 2,
    distance: 200,
    duration: 600,
    shows: 1,
    rule: "with two pages, both directions lead to the other page",
  },
  { pages: 3, distance: -100, duration: 600, shows: 0, rule: "too short and too slow" },
  { pages: 3, distance: -100, duration: 100, shows: 1, rule: "short, but fast enough" },
  {
    pages: 3,
    distance: -100,
    duration: 100,
    deliveredAfter: 600,
    shows: 1,
    rule: "fast enough, but reported late",
  },
  {
    pages: 3,
    distance: -100,
    duration: 600,
    deliveredAfter: 100,
    shows: 0,
    rule: "too slow, but reported in less time",
  },
  { pages: 3, distance: -8, duration: 10, shows: 0, rule: "a tap with a slight movement" },
  { pages: 1, distance: -300, duration: 300, shows: 0, rule: "there is no other page" },
])(
  "with $pages pages, swiping $distance points in $duration ms from page 0 ends on page $shows ($rule)",
  (testCase) => {
    const pager = openPager(testCase.pages);
    pager.press();
    pager.drag(testCase.distance, testCase.duration, testCase.deliveredAfter);
    pager.release();
    pager.finishAnimation();
    expect([pager.getCurrentPage(), pager.getOffset()]).toEqual([testCase.shows, 0]);
  },
);

it("a page swipe starts after dragging 10 points, or 35 points right after a key press", () => {
  const pager = openPager(2);
  pager.press();
  pager.drag(-9);
  expect(pager.getOffset()).toBe(0);
  pager.drag(-3);
  expect([pager.getOffset(), pager.swipeActions.getSwipeGesture()]).toEqual([-12, true]);
  pager.release();
  pager.finishAnimation();

  pager.swipeActions.markKeyPress();
  pager.press();
  pager.drag(-34, 50);
  expect(pager.getOffset()).toBe(0);
  pager.drag(-2, 50);
  expect(pager.getOffset()).toBe(-36);
  pager.release();
  pager.finishAnimation();

  const previousPage = pager.getCurrentPage();
  pager.swipeActions.markKeyPress();
  pager.press();
  pager.drag(-35, 50);
  pager.release();
  pager.finishAnimation();
  expect(pager.getCurrentPage()).toBe(previousPage);
});

it("unlockSwipe doesn't resume a page swipe that lockSwipe has cancelled", () => {
  const pager = openPager(2);
  pager.press();
  pager.drag(-150);
  pager.swipeActions.lockSwipe();
  pager.drag(-100);
  expect(pager.getOffset()).toBe(-150);
  pager.swipeActions.unlockSwipe();
  pager.drag(-50);
  pager.release();
  pager.finishAnimation();
  expect([pager.getCurrentPage(), pager.getOffset()]).toEqual([0, 0]);
  pager.press();
  pager.drag(-250);
  pager.release();
  pager.finishAnimation();
  expect(pager.getCurrentPage()).toBe(1);
});

it.each<[string, (pager: ReturnType<typeof openPager>) => void]>([
  ["a recording starts", (pager) => pager.setBlocked(true)],
  ["Android cancels the touch", (pager) => pager.cancel()],
])("stays on the current page if %s during a swipe", (_, interrupt) => {
  const pager = openPager(2);
  pager.press();
  pager.drag(-250);
  interrupt(pager);
  pager.release();
  pager.finishAnimation();
  expect([pager.getCurrentPage(), pager.getOffset()]).toEqual([0, 0]);
});

it("touching the screen during a page change animation completes the page change immediately", () => {
  const pager = openPager(3);
  pager.press();
  pager.drag(-250);
  pager.release();
  vi.advanceTimersByTime(32);
  expect([pager.getCurrentPage(), pager.getOffset() < 0]).toEqual([0, true]);
  pager.press();
  expect([pager.getCurrentPage(), pager.getOffset()]).toEqual([1, 0]);
  pager.release();
  pager.finishAnimation();
  expect(pager.getCurrentPage()).toBe(1);
});

it("recognizes the next page swipe even if the previous touch-up event was lost", () => {
  const pager = openPager(2);
  pager.press();
  // No touch-up event follows, for example because a notice has closed under the finger.
  vi.advanceTimersByTime(100);
  pager.swipeActions.unlockSwipe();
  vi.advanceTimersByTime(100);
  pager.press();
  pager.drag(-250);
  pager.release();
  pager.finishAnimation();
  expect([pager.getCurrentPage(), pager.getOffset()]).toEqual([1, 0]);
});

it("a new pager starts on the first page, even if the previous pager ended on another page", () => {
  const swipeInfo = createSwipeInfo();
  openPager(3, swipeInfo).swipeActions.navigateToPage(2);
  expect(openPager(4, swipeInfo).getCurrentPage()).toBe(0);
});

it.each([
  [1, 1],
  [9, 2],
  [-1, 0],
])("with 3 pages, navigateToPage(%i) shows the page with index %i", (page, expectedPage) => {
  const pager = openPager(3);
  pager.swipeActions.navigateToPage(page);
  expect([pager.getCurrentPage(), pager.getOffset()]).toEqual([expectedPage, 0]);
});
