import { expect, it } from "vitest";
import { parseSyllables } from "./parseSyllables";

it("has the longest syllables first, and each one once", () => {
  expect(parseSyllables("o||hao|gao|zhuang|o|")).toEqual(["zhuang", "gao", "hao", "o"]);
  expect(parseSyllables("")).toEqual([]);
});
