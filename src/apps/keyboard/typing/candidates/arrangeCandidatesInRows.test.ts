import { expect, test } from "vitest";
import { arrangeCandidatesInRows } from "./arrangeCandidatesInRows";

test.each([
  [Array(10).fill("a"), 258, [5, 5]],
  [Array(7).fill("是"), 400, [6, 1]],
  // Each of these candidates has an estimated width of 81 points, so two fit into a row.
  [Array(4).fill("你好吗呢"), 170, [2, 2]],
  [["长得放不下的一个候选词", "是"], 100, [1, 1]],
  [[], 258, []],
])(
  "wraps the candidates %j into rows of up to %i points, with %j candidates per row",
  (words, width, rowLengths) => {
    const candidates = words.map((text) => ({ text, comment: "" }));
    const rows = arrangeCandidatesInRows(candidates, width);
    expect(rows.map((row) => row.length)).toEqual(rowLengths);
    expect(rows.flat()).toEqual(candidates);
  },
);
