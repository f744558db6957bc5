import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { hasMultipleInputMethodVariants } from "../../../../input-methods/inputMethods";

const ONE_LINE_ROW_HEIGHT = 58;
const TWO_LINE_ROW_HEIGHT = 74;

/** Rows lie where their heights put them, so that a dragged one can pass over the others. */
export const getRowHeight = (entry: KeyboardAppEntry): number =>
  entry.type === "voice" || hasMultipleInputMethodVariants(entry.locale)
    ? TWO_LINE_ROW_HEIGHT
    : ONE_LINE_ROW_HEIGHT;

/** Where each row begins, by its id; the last one is the end. */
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

/** The place among the others that a row lies nearest to when it begins at `top`. */
export function findDropIndex(top: number, otherEntries: KeyboardAppEntry[]): number {
  const { tops } = getRowPositions(otherEntries);
  return otherEntries.filter((entry) => (tops.get(entry.id) ?? 0) + getRowHeight(entry) / 2 < top)
    .length;
}

/** The list with one entry in another place. */
export function moveEntry(entries: KeyboardAppEntry[], id: string, index: number) {
  const movedEntries = entries.filter((entry) => entry.id === id);
  return entries.filter((entry) => entry.id !== id).toSpliced(index, 0, ...movedEntries);
}
