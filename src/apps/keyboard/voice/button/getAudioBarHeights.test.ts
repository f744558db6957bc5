import { expect, it } from "vitest";
import { getAudioBarHeights } from "./getAudioBarHeights";

const barOptions = { count: 7, min: 4, max: 54 };

it.each([
  [
    "each show one audio level if there are as many levels as bars",
    [0, 0.5, 1, 2, -1, 0, 0],
    [4, 31.5, 54, 54, 4, 4, 4],
  ],
  [
    "show the audio levels only in the middle if there are fewer levels than bars",
    [0.5, 0.5, 0.5],
    [4, 4, 31.5, 31.5, 31.5, 4, 4],
  ],
  [
    "show only the middle audio levels if there are more levels than bars",
    [1, 1, 0.5, 0, 0, 0, 0, 0, 0.5, 1, 1, 1],
    [31.5, 4, 4, 4, 4, 4, 31.5],
  ],
  ["have their minimum height if there are no audio levels", [], [4, 4, 4, 4, 4, 4, 4]],
])("the audio level bars %s", (_, levels, expectedHeights) => {
  const actualHeights = getAudioBarHeights(levels, barOptions).map((height) =>
    Number(height.toFixed(2)),
  );
  expect(actualHeights).toEqual(expectedHeights);
});
