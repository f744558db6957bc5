import { isNarrowLayoutWidth, isSmallLayoutWidth } from "../../../../foundation/platformConstants";

export const SWITCHER_HEIGHT = 36;
export const SWITCHER_PADDING = 2;
export const ITEM_WIDTH = 46;
export const ITEM_HEIGHT = 32;
export const ITEM_GAP = 2;
const ITEM_WIDTH_WITH_GAP = ITEM_WIDTH + ITEM_GAP;

/** Returns how many pages fit into the switcher at once, depending on the keyboard's width. */
export function getVisiblePageCount(containerWidth: number): number {
  if (isNarrowLayoutWidth(containerWidth)) return 3;
  return isSmallLayoutWidth(containerWidth) ? 4 : 5;
}

/**
 * Returns the width of a switcher with more pages than fit. The last visible item is slightly cut
 * off, to show that the user can scroll.
 */
export const getScrollableSwitcherWidth = (visiblePageCount: number) =>
  Math.round(ITEM_WIDTH_WITH_GAP * (visiblePageCount - 0.2) + 2);

export interface ScrollPosition {
  offset: number;
  maxOffset: number;
}

/**
 * Returns the scroll position that centres the current page, or the closest possible position near
 * the ends of the row.
 */
export function getCenteredScrollPosition(
  page: number,
  pageCount: number,
  visiblePageCount: number,
): ScrollPosition {
  const viewportWidth = getScrollableSwitcherWidth(visiblePageCount) - 2 * SWITCHER_PADDING;
  const maxOffset = Math.max(ITEM_WIDTH_WITH_GAP * pageCount - ITEM_GAP - viewportWidth, 0);
  const centredOffset = ITEM_WIDTH_WITH_GAP * page - (viewportWidth - ITEM_WIDTH) / 2;
  return { offset: Math.min(Math.max(0, centredOffset), maxOffset), maxOffset };
}

/**
 * Returns whether the row can be scrolled further to the left and to the right, with a tolerance of
 * a few points.
 */
export function getOverflowSides({ offset, maxOffset }: ScrollPosition, visiblePageCount: number) {
  const tolerance = visiblePageCount - 1;
  const clampedOffset = Math.min(Math.max(0, offset), maxOffset);
  return { left: clampedOffset > tolerance, right: clampedOffset < maxOffset - tolerance };
}
