import { expect, it } from "vitest";
import { getBarHeights } from "./getBarHeights";

const barOptions = { count: 7, min: 4, max: 54 };

it.each([
  ["as many levels as bars", [0, 0.5, 1, 2, -1, 0, 0], [4, 31.5, 54, 54, 4, 4, 4]],
  [
    "fewer levels than bars, by moving only the middle bars",
    [0.5, 0.5, 0.5],
    [4, 4, 31.5, 31.5, 31.5, 4, 4],
  ],
  [
    "more levels than bars, from the middle levels",
    [1, 1, 0.5, 0, 0, 0, 0, 0, 0.5, 1, 1, 1],
    [31.5, 4, 4, 4, 4, 4, 31.5],
  ],
  ["silence, which has no levels", [], [4, 4, 4, 4, 4, 4, 4]],
])("calculates the bar heights for %s", (_, levels, expectedHeights) => {
  const actualHeights = getBarHeights(levels, barOptions).map((height) =>
    Number(height.toFixed(2)),
  );
  expect(actualHeights).toEqual(expectedHeights);
});
