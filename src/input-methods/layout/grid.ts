import type { GridLayoutView, KeyDefinition } from "../InputMethod";
import { characters } from "./texts";

/**
 * Reads a picture of the keys, one word for each place. A word that stands in
 * several places is one key over all of them.
 */
export function grid(
  picture: string,
  toKey: (word: string) => KeyDefinition,
): Pick<GridLayoutView, "columnCount" | "rowCount" | "cells"> {
  const rows = picture
    .trim()
    .split("\n")
    .map((line) => characters(line.trim().replace(/ +/g, " ")));
  const cells = [...new Set(rows.flat())].map((word) => {
    const inRows = rows.filter((row) => row.includes(word));
    const [first = []] = inRows;
    return {
      key: toKey(word),
      column: first.indexOf(word),
      row: rows.indexOf(first),
      columnSpan: first.filter((each) => each === word).length,
      rowSpan: inRows.length,
    };
  });
  return { columnCount: rows[0]?.length ?? 0, rowCount: rows.length, cells };
}
