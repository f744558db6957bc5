import { getItemIndexAt } from "../../shell/getItemIndexAt";
import type { KeyLayout } from "../../shell/KeyLayout";

export const CELL_SIZE = 48;
export const ROW_PADDING = 6;
export const ROW_HEIGHT = CELL_SIZE + 2 * ROW_PADDING;

/** The row lies on the key and ends where the key does; the rest of it reaches out to the left. */
export function getRowLayout(key: KeyLayout, itemCount: number) {
  const width = itemCount * CELL_SIZE + 2 * ROW_PADDING;
  return { left: key.x + key.width - width, top: key.y - ROW_HEIGHT, width };
}

/** Only how far left or right the finger is counts. */
export const findItemIndex = (fingerX: number, key: KeyLayout, itemCount: number): number =>
  getItemIndexAt(fingerX - getRowLayout(key, itemCount).left - ROW_PADDING, CELL_SIZE, itemCount);
