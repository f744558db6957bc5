import type { InputMethodCandidate } from "../../../../keyboard-engine/composition/inputMethodEngineState";

export const FONT_SIZE = 17;
export const CELL_PADDING = 5;
export const CELL_WIDTH = 2 * FONT_SIZE + 2 * CELL_PADDING;
const MOST_IN_A_ROW = 6;

/** By the length of the text alone: to measure hundreds of them would take too long. */
function estimateWidth(text: string): number {
  const letter = text.charCodeAt(0) <= 0xff ? 0.6 : 1.05;
  return Math.max(text.length * FONT_SIZE * letter + 2 * CELL_PADDING, CELL_WIDTH);
}

/** Fills rows of this width with the candidates in their order; each has at least one. */
export function packRows(
  candidates: InputMethodCandidate[],
  width: number,
): InputMethodCandidate[][] {
  const rows: InputMethodCandidate[][] = [];
  let row: InputMethodCandidate[] = [];
  let used = 0;
  for (const candidate of candidates) {
    const needed = estimateWidth(candidate.text);
    used += needed;
    if (row.length === 0 || row.length === MOST_IN_A_ROW || used > width) {
      row = [];
      rows.push(row);
      used = needed;
    }
    row.push(candidate);
  }
  return rows;
}
