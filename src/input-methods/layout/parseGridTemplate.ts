import type { GridLayoutView, KeyDefinition } from "../InputMethod";
import { parseCharacters } from "./parseCharacters";

/**
 * Creates grid cells from a template, like `grid-template-areas` in CSS. Each word is a key.
 * Repeating a word in neighbouring cells creates one large key.
 */
export function parseGridTemplate(
  template: string,
  toKey: (token: string) => KeyDefinition,
): Pick<GridLayoutView, "columnCount" | "rowCount" | "cells"> {
  const rows = template
    .trim()
    .split("\n")
    .map((line) => parseCharacters(line.trim().replace(/ +/g, " ")));
  const cells = [...new Set(rows.flat())].map((token) => {
    const rowsWithToken = rows.filter((row) => row.includes(token));
    const [firstRow = []] = rowsWithToken;
    return {
      key: toKey(token),
      column: firstRow.indexOf(token),
      row: rows.indexOf(firstRow),
      columnSpan: firstRow.filter((cellToken) => cellToken === token).length,
      rowSpan: rowsWithToken.length,
    };
  });
  return { columnCount: rows[0]?.length ?? 0, rowCount: rows.length, cells };
}
