import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { hasMultipleInputMethodVariants } from "../../../../input-methods/inputMethods";

const ONE_LINE_ROW_HEIGHT = 58;
const TWO_LINE_ROW_HEIGHT = 74;

/**
 * Returns the height of a row. It must be known in advance, because the rows are positioned
 * absolutely, to let a dragged row move over the others.
 */
export const getRowHeight = (entry: KeyboardAppEntry): number =>
  entry.type === "voice" || hasMultipleInputMethodVariants(entry.locale)
    ? TWO_LINE_ROW_HEIGHT
    : ONE_LINE_ROW_HEIGHT;

/** Returns the vertical position of each row by its ID, and the total height of all rows. */
export function getRowPositions(entries: KeyboardAppEntry[]): {
  tops: Map<string, number>;
  totalHeight: number;
} {
  const tops = new Map<string, number>();
  let totalHeight = 0;
  for (const entry of entries) {
    tops.set(entry.id, totalHeight);
    totalHeight += getRowHeight(entry);
  }
  return { tops, totalHeight };
}

/**
 * Returns the index at which a row is inserted if the user drops it at the vertical position `top`.
 */
export function findDropIndex(top: number, otherEntries: KeyboardAppEntry[]): number {
  const { tops } = getRowPositions(otherEntries);
  return otherEntries.filter((entry) => (tops.get(entry.id) ?? 0) + getRowHeight(entry) / 2 < top)
    .length;
}

/** Returns the list with one entry moved to another position. */
export function moveEntry(entries: KeyboardAppEntry[], id: string, index: number) {
  const movedEntries = entries.filter((entry) => entry.id === id);
  return entries.filter((entry) => entry.id !== id).toSpliced(index, 0, ...movedEntries);
}
