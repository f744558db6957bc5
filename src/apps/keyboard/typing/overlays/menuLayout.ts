import { getItemIndexAt } from "../../shell/getItemIndexAt";
import type { KeyLayout } from "../../shell/KeyLayout";

export const MENU_PADDING = 8;
/** From the keyboard's edges, as for the outermost keys. */
const EDGE_MARGIN = 8;

/**
 * One slot as wide as the key for each item, the first over the key and the
 * others toward the side with more room. Where that is too little, the slots
 * are narrower and the menu moves until all of it is within reach.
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

/** Beyond the ends of the menu, the outer items go on. */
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
