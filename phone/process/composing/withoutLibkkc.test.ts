import { expect, it, vi } from "vitest";
import { firstJapaneseWords } from "./firstJapaneseWords";

vi.mock("./libkkc", () => ({ writeSentence: () => [] }));

it("leaves Japanese to librime where libkkc is not installed", () => {
  expect(firstJapaneseWords("すまほ", ["スマホ"])).toEqual([]);
  expect(firstJapaneseWords("きょうはともだちとえいがをみました", [])).toEqual([]);
});
