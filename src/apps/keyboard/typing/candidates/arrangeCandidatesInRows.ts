import type { InputMethodCandidate } from "../../../../keyboard-engine/composition/inputMethodEngineState";

export const FONT_SIZE = 17;
export const CELL_PADDING = 5;
export const MIN_CELL_WIDTH = 2 * FONT_SIZE + 2 * CELL_PADDING;
const MAX_CANDIDATES_PER_ROW = 6;

/**
 * Estimates the width from the number of characters, because measuring hundreds of candidates would
 * take too long.
 */
function estimateCellWidth(text: string): number {
  const characterWidth = text.charCodeAt(0) <= 0xff ? 0.6 : 1.05;
  return Math.max(text.length * FONT_SIZE * characterWidth + 2 * CELL_PADDING, MIN_CELL_WIDTH);
}

/**
 * Distributes the candidates over rows of at most this width and `MAX_CANDIDATES_PER_ROW`
 * candidates, in order. A candidate that is wider than a row gets its own row.
 */
export function arrangeCandidatesInRows(
  candidates: InputMethodCandidate[],
  maxRowWidth: number,
): InputMethodCandidate[][] {
  const rows: InputMethodCandidate[][] = [];
  let row: InputMethodCandidate[] = [];
  let rowWidth = 0;
  for (const candidate of candidates) {
    const cellWidth = estimateCellWidth(candidate.text);
    rowWidth += cellWidth;
    if (row.length === 0 || row.length === MAX_CANDIDATES_PER_ROW || rowWidth > maxRowWidth) {
      row = [];
      rows.push(row);
      rowWidth = cellWidth;
    }
    row.push(candidate);
  }
  return rows;
}
