import { getItemIndexAt } from "../../shell/getItemIndexAt";
import type { KeyLayout } from "../../shell/KeyLayout";

export const MENU_PADDING = 8;
/** Minimum distance from the keyboard's edges, the same as for the outermost keys. */
const EDGE_MARGIN = 8;

/**
 * Calculates the position of a long-press menu. The first item is above the key, and the others
 * follow on the side with more space. Each item is as wide as the key. If the menu doesn't fit, it
 * is shifted and, if necessary, its items become narrower.
 */
export function getMenuLayout(
  { x, width: keyWidth }: KeyLayout,
  itemCount: number,
  gridWidth: number,
) {
  const slotWidth = Math.min(
    keyWidth,
    (gridWidth - 2 * EDGE_MARGIN - 2 * MENU_PADDING) / itemCount,
  );
  const width = slotWidth * itemCount + 2 * MENU_PADDING;
  const expandsRight = gridWidth - x - keyWidth >= x;
  const preferredLeft = expandsRight ? x - MENU_PADDING : x + keyWidth + MENU_PADDING - width;
  const left = Math.max(EDGE_MARGIN, Math.min(preferredLeft, gridWidth - EDGE_MARGIN - width));
  return { left, width, slotWidth, expandsRight };
}

/**
 * Returns the index of the menu item at the finger's horizontal position. Beyond the ends of the
 * menu, returns the first or last item.
 */
export function findMenuItemIndex(
  keyLayout: KeyLayout,
  itemCount: number,
  gridWidth: number,
  fingerX: number,
): number {
  const { left, slotWidth, expandsRight } = getMenuLayout(keyLayout, itemCount, gridWidth);
  const slotIndex = getItemIndexAt(fingerX - left - MENU_PADDING, slotWidth, itemCount);
  return expandsRight ? slotIndex : itemCount - 1 - slotIndex;
}
