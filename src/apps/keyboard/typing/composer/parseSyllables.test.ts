import { expect, it } from "vitest";
import { parseSyllables } from "./parseSyllables";

it("removes duplicate syllables and lists the longest ones first", () => {
  expect(parseSyllables("o||hao|gao|zhuang|o|")).toEqual(["zhuang", "gao", "hao", "o"]);
  expect(parseSyllables("")).toEqual([]);
});
