import { expect, it } from "vitest";
import {
  getHiddenEnds,
  getScrollingPillWidth,
  getScrollPosition,
  getVisiblePageCount,
} from "./switcherLayout";

it.each([
  [324, 3, 136],
  [325, 4, 184],
  [379, 4, 184],
  [380, 5, 232],
])(
  "a keyboard that is %i points wide displays up to %i pages in a switcher of %i points",
  (width, visiblePageCount, pillWidth) => {
    expect([getVisiblePageCount(width), getScrollingPillWidth(visiblePageCount)]).toEqual([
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
  "scrolls the page with index %i of 8 to the centre of the switcher, as far as its ends allow",
  (page, offset, expectedEnds) => {
    const position = getScrollPosition(page, 8, 5);
    expect([position.offset, getHiddenEnds(position, 5)]).toEqual([offset, expectedEnds]);
  },
);
