import { expect, it } from "vitest";
import { syllableChips } from "./syllableChips";

it("has the longest syllables first, and each one once", () => {
  expect(syllableChips("o||hao|gao|zhuang|o|")).toEqual(["zhuang", "gao", "hao", "o"]);
  expect(syllableChips("")).toEqual([]);
});
