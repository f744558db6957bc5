import { expect, it } from "vitest";
import {
  getCenteredScrollPosition,
  getOverflowSides,
  getScrollableSwitcherWidth,
  getVisiblePageCount,
} from "./switcherLayout";

it.each([
  [324, 3, 136],
  [325, 4, 184],
  [379, 4, 184],
  [380, 5, 232],
])(
  "on a keyboard that is %i pt wide, the page switcher shows up to %i pages and is %i pt wide",
  (width, visiblePageCount, pillWidth) => {
    expect([getVisiblePageCount(width), getScrollableSwitcherWidth(visiblePageCount)]).toEqual([
      visiblePageCount,
      pillWidth,
    ]);
  },
);

it.each([
  [0, 0, { left: false, right: true }],
  [4, 101, { left: true, right: true }],
  [7, 154, { left: true, right: false }],
])(
  "centers the page with index %i of 8 in the page switcher, as far as the switcher can scroll",
  (page, offset, expectedEnds) => {
    const position = getCenteredScrollPosition(page, 8, 5);
    expect([position.offset, getOverflowSides(position, 5)]).toEqual([offset, expectedEnds]);
  },
);
