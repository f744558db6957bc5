import { getItemIndexAt } from "../../shell/getItemIndexAt";
import type { KeyLayout } from "../../shell/KeyLayout";

export const CELL_SIZE = 48;
export const ROW_PADDING = 6;
export const ROW_HEIGHT = CELL_SIZE + 2 * ROW_PADDING;

/**
 * Returns the position of the row of symbols. It is directly above the key and aligned with its
 * right edge.
 */
export function getRowLayout(key: KeyLayout, itemCount: number) {
  const width = itemCount * CELL_SIZE + 2 * ROW_PADDING;
  return { left: key.x + key.width - width, top: key.y - ROW_HEIGHT, width };
}

/**
 * Returns the index of the symbol that is horizontally closest to the finger. The vertical position
 * is ignored.
 */
export const findItemIndex = (fingerX: number, key: KeyLayout, itemCount: number): number =>
  getItemIndexAt(fingerX - getRowLayout(key, itemCount).left - ROW_PADDING, CELL_SIZE, itemCount);
