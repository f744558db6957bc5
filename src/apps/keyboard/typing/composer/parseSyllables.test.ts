import { expect, it } from "vitest";
import { parseSyllables } from "./parseSyllables";

it("parseSyllables removes duplicates and sorts the longest syllables first", () => {
  expect(parseSyllables("o||hao|gao|zhuang|o|")).toEqual(["zhuang", "gao", "hao", "o"]);
  expect(parseSyllables("")).toEqual([]);
});
