import type { SymbolBubblePayload } from "../../shell/symbolBubble";

export const CELL = 48;
export const INSET = 6;
export const ROW_HEIGHT = CELL + 2 * INSET;

type KeyLayout = Pick<SymbolBubblePayload["keyLayout"], "x" | "y" | "width" | "height">;

/** The row lies on the key and ends where the key does; the rest of it reaches out to the left. */
export function layOutRow(key: KeyLayout, itemCount: number) {
  const width = itemCount * CELL + 2 * INSET;
  return { left: key.x + key.width - width, top: key.y - ROW_HEIGHT, width };
}

/** Only how far left or right the finger is counts, and the outer symbols go on for ever. */
export function findItem(fingerX: number, key: KeyLayout, itemCount: number): number {
  const cell = Math.floor((fingerX - layOutRow(key, itemCount).left - INSET) / CELL);
  return Math.max(0, Math.min(cell, itemCount - 1));
}
