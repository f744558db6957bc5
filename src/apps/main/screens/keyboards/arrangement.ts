import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { hasMultipleInputMethodVariants } from "../../../../input-methods/inputMethods";

const ONE_LINE = 58;
const TWO_LINES = 74;

/** Rows lie where their heights put them, so that a dragged one can pass over the others. */
export const heightOf = (entry: KeyboardAppEntry): number =>
  entry.type === "voice" || hasMultipleInputMethodVariants(entry.locale) ? TWO_LINES : ONE_LINE;

/** Where each row begins, by its id; the last one is the end. */
export function topsOf(entries: KeyboardAppEntry[]): { tops: Map<string, number>; end: number } {
  const tops = new Map<string, number>();
  let end = 0;
  for (const entry of entries) {
    tops.set(entry.id, end);
    end += heightOf(entry);
  }
  return { tops, end };
}

/** The place among the others that a row lies nearest to when it begins at `top`. */
export function placeAt(top: number, others: KeyboardAppEntry[]): number {
  const { tops } = topsOf(others);
  return others.filter((entry) => (tops.get(entry.id) ?? 0) + heightOf(entry) / 2 < top).length;
}

/** The list with one entry in another place. */
export function withMoved(entries: KeyboardAppEntry[], id: string, place: number) {
  const moved = entries.filter((entry) => entry.id === id);
  return entries.filter((entry) => entry.id !== id).toSpliced(place, 0, ...moved);
}
