import { isNarrowLayoutWidth, isSmallLayoutWidth } from "../../../../foundation/platformConstants";

export const PILL_HEIGHT = 36;
export const PILL_INSET = 2;
export const ITEM_WIDTH = 46;
export const ITEM_HEIGHT = 32;
export const ITEM_GAP = 2;
const ITEM_PITCH = ITEM_WIDTH + ITEM_GAP;

/** Returns how many pages the switcher displays at once on a keyboard of this width. */
export function getVisiblePageCount(containerWidth: number): number {
  if (isNarrowLayoutWidth(containerWidth)) return 3;
  return isSmallLayoutWidth(containerWidth) ? 4 : 5;
}

/**
 * Returns the width of a switcher that can scroll. Its last visible item is truncated, to show that
 * there are more.
 */
export const getScrollingPillWidth = (visiblePageCount: number) =>
  Math.round(ITEM_PITCH * (visiblePageCount - 0.2) + 2);

export interface ScrollPosition {
  offset: number;
  maxOffset: number;
}

/**
 * Returns the scroll position that centres the current page, as far as the ends of the row allow.
 */
export function getScrollPosition(
  page: number,
  pageCount: number,
  visiblePageCount: number,
): ScrollPosition {
  const viewportWidth = getScrollingPillWidth(visiblePageCount) - 2 * PILL_INSET;
  const maxOffset = Math.max(ITEM_PITCH * pageCount - ITEM_GAP - viewportWidth, 0);
  const centredOffset = ITEM_PITCH * page - (viewportWidth - ITEM_WIDTH) / 2;
  return { offset: Math.min(Math.max(0, centredOffset), maxOffset), maxOffset };
}

/** Returns at which ends items are hidden. A hidden part of a few points doesn't count. */
export function getHiddenEnds({ offset, maxOffset }: ScrollPosition, visiblePageCount: number) {
  const tolerance = visiblePageCount - 1;
  const clampedOffset = Math.min(Math.max(0, offset), maxOffset);
  return { left: clampedOffset > tolerance, right: clampedOffset < maxOffset - tolerance };
}
