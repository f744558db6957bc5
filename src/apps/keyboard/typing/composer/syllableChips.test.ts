import { expect, it } from "vitest";
import { syllableChips } from "./syllableChips";

it("has the longest syllables first, and knows where each one stood", () => {
  expect(syllableChips("o||hao|gao|zhuang|")).toEqual([
    { syllable: "zhuang", index: 4 },
    { syllable: "gao", index: 3 },
    { syllable: "hao", index: 2 },
    { syllable: "o", index: 0 },
  ]);
  expect(syllableChips("")).toEqual([]);
});
