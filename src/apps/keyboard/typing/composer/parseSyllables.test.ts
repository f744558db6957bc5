import { expect, it } from "vitest";
import { parseSyllables } from "./parseSyllables";

it("lists each syllable once, with the longest first", () => {
  expect(parseSyllables("o||hao|gao|zhuang|o|")).toEqual(["zhuang", "gao", "hao", "o"]);
  expect(parseSyllables("")).toEqual([]);
});
