import { beforeEach, expect, it, vi } from "vitest";
import { createGestureInfoStore } from "../gestureInfo";
import { createSwipeInfo } from "../swipeInfo";
import { Pager } from "./Pager";

const WIDTH = 400;

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  return () => vi.useRealTimers();
});

/** The pager under a finger; time passes only while the finger moves or the page settles. */
function open(pageCount: number, { store, actions: swipe } = createSwipeInfo()) {
  const gestures = createGestureInfoStore();
  let isBlocked = false;
  const pager = new Pager({
    pageCount,
    initialPage: 0,
    width: WIDTH,
    swipe,
    isBlocked: () => isBlocked,
    onTurn: () => {},
  });
  pager.follow(gestures);
  const { startPan, updatePan, endPan, cancelPan } = gestures.getState();
  let x = 200;
  let timestamp = 1000;
  const touch = () => ({ identifier: 0, pageX: x, pageY: 0, timestamp });
  return {
    swipe,
    page: () => store.getState().currentIndex,
    /** How far the page in view has been moved. */
    offset: () => Number(JSON.stringify(pager.track)) + WIDTH,
    block(now: boolean) {
      isBlocked = now;
    },
    press() {
      x = 200;
      startPan(touch());
    },
    slide(distance: number, duration = 300, heardAfter = duration) {
      vi.advanceTimersByTime(heardAfter);
      timestamp += duration;
      x += distance;
      updatePan(touch());
    },
    lift: () => endPan(touch()),
    lose: () => cancelPan(touch()),
    settle: () => vi.advanceTimersByTime(1000),
  };
}

it.each([
  { pages: 3, distance: -200, duration: 600, shows: 1, rule: "far enough" },
  { pages: 3, distance: 200, duration: 600, shows: 2, rule: "the ring goes on before the first" },
  { pages: 2, distance: 200, duration: 600, shows: 1, rule: "of two, both ways lead to the other" },
  { pages: 3, distance: -100, duration: 600, shows: 0, rule: "too short and too slow" },
  { pages: 3, distance: -100, duration: 100, shows: 1, rule: "short, but a flick" },
  { pages: 3, distance: -100, duration: 100, heardAfter: 600, shows: 1, rule: "heard of late" },
  {
    pages: 3,
    distance: -100,
    duration: 600,
    heardAfter: 100,
    shows: 0,
    rule: "its start was late",
  },
  { pages: 3, distance: -8, duration: 10, shows: 0, rule: "a tap that slipped" },
  { pages: 1, distance: -300, duration: 300, shows: 0, rule: "nowhere to go" },
])("$pages pages, $distance points in $duration ms: page $shows ($rule)", (swipe) => {
  const finger = open(swipe.pages);
  finger.press();
  finger.slide(swipe.distance, swipe.duration, swipe.heardAfter);
  finger.lift();
  finger.settle();
  expect([finger.page(), finger.offset()]).toEqual([swipe.shows, 0]);
});

it("follows the finger only after ten points, and after 35 while keys are pressed", () => {
  const finger = open(2);
  finger.press();
  finger.slide(-9);
  expect(finger.offset()).toBe(0);
  finger.slide(-3);
  expect([finger.offset(), finger.swipe.getSwipeGesture()]).toEqual([-12, true]);
  finger.lift();
  finger.settle();

  finger.swipe.markKeyPress();
  finger.press();
  finger.slide(-34, 50);
  expect(finger.offset()).toBe(0);
  finger.slide(-2, 50);
  expect(finger.offset()).toBe(-36);
  finger.lift();
  finger.settle();

  const page = finger.page();
  finger.swipe.markKeyPress();
  finger.press();
  finger.slide(-35, 50);
  finger.lift();
  finger.settle();
  expect(finger.page()).toBe(page);
});

it("leaves the pages for the rest of a touch to a control that has held them", () => {
  const finger = open(2);
  finger.press();
  finger.slide(-150);
  finger.swipe.lockSwipe();
  finger.slide(-100);
  expect(finger.offset()).toBe(-150);
  finger.swipe.unlockSwipe();
  finger.slide(-50);
  finger.lift();
  finger.settle();
  expect([finger.page(), finger.offset()]).toEqual([0, 0]);
  finger.press();
  finger.slide(-250);
  finger.lift();
  finger.settle();
  expect(finger.page()).toBe(1);
});

it.each<[string, (finger: ReturnType<typeof open>) => void]>([
  ["a recording starts under the finger", (finger) => finger.block(true)],
  ["the system takes the finger away", (finger) => finger.lose()],
])("takes a page back when %s", (_, happens) => {
  const finger = open(2);
  finger.press();
  finger.slide(-250);
  happens(finger);
  finger.lift();
  finger.settle();
  expect([finger.page(), finger.offset()]).toEqual([0, 0]);
});

it("finishes a turning page at the next touch", () => {
  const finger = open(3);
  finger.press();
  finger.slide(-250);
  finger.lift();
  vi.advanceTimersByTime(32);
  expect([finger.page(), finger.offset() < 0]).toEqual([0, true]);
  finger.press();
  expect([finger.page(), finger.offset()]).toEqual([1, 0]);
  finger.lift();
  finger.settle();
  expect(finger.page()).toBe(1);
});

it("follows the next touch when the end of the last one was lost", () => {
  const finger = open(2);
  finger.press();
  // As when a message goes while the finger is on it.
  vi.advanceTimersByTime(100);
  finger.swipe.unlockSwipe();
  vi.advanceTimersByTime(100);
  finger.press();
  finger.slide(-250);
  finger.lift();
  finger.settle();
  expect([finger.page(), finger.offset()]).toEqual([1, 0]);
});

it("begins with its first page when the pages are others than before", () => {
  const swipeInfo = createSwipeInfo();
  open(3, swipeInfo).swipe.navigateToPage(2);
  expect(open(4, swipeInfo).page()).toBe(0);
});

it.each([
  [1, 1],
  [9, 2],
  [-1, 0],
])("jumps to page %i: shows %i", (page, shown) => {
  const finger = open(3);
  finger.swipe.navigateToPage(page);
  expect([finger.page(), finger.offset()]).toEqual([shown, 0]);
});
