import { isNarrowLayoutWidth, isSmallLayoutWidth } from "../../../../foundation/platformConstants";

export const PILL_HEIGHT = 36;
export const PILL_INSET = 2;
export const ITEM_WIDTH = 46;
export const ITEM_HEIGHT = 32;
export const ITEM_GAP = 2;
const PITCH = ITEM_WIDTH + ITEM_GAP;

/** How many pages a keyboard of this width offers at once. */
export function visibleSlots(containerWidth: number): number {
  if (isNarrowLayoutWidth(containerWidth)) return 3;
  return isSmallLayoutWidth(containerWidth) ? 4 : 5;
}

/** The last item in view is cut, and so hints at more. */
export const scrollingPillWidth = (slots: number) => Math.round(PITCH * (slots - 0.2) + 2);

export interface ScrollPosition {
  offset: number;
  largestOffset: number;
}

/** Puts the current page in the middle where the ends allow it. */
export function scrollToPage(page: number, pageCount: number, slots: number): ScrollPosition {
  const view = scrollingPillWidth(slots) - 2 * PILL_INSET;
  const largestOffset = Math.max(PITCH * pageCount - ITEM_GAP - view, 0);
  const centred = PITCH * page - (view - ITEM_WIDTH) / 2;
  return { offset: Math.min(Math.max(0, centred), largestOffset), largestOffset };
}

/** Where there is more to scroll to than a few points. */
export function hiddenEnds({ offset, largestOffset }: ScrollPosition, slots: number) {
  const tolerance = slots - 1;
  const within = Math.min(Math.max(0, offset), largestOffset);
  return { left: within > tolerance, right: within < largestOffset - tolerance };
}
