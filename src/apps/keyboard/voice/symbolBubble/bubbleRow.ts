import type { KeyLayout } from "../../shell/KeyLayout";
import { slotUnder } from "../../shell/slotUnder";

export const CELL = 48;
export const INSET = 6;
export const ROW_HEIGHT = CELL + 2 * INSET;

/** The row lies on the key and ends where the key does; the rest of it reaches out to the left. */
export function layOutRow(key: KeyLayout, itemCount: number) {
  const width = itemCount * CELL + 2 * INSET;
  return { left: key.x + key.width - width, top: key.y - ROW_HEIGHT, width };
}

/** Only how far left or right the finger is counts. */
export const findItem = (fingerX: number, key: KeyLayout, itemCount: number): number =>
  slotUnder(fingerX - layOutRow(key, itemCount).left - INSET, CELL, itemCount);
