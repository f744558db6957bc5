import { expect, it, vi } from "vitest";
import { getPreferredJapaneseWords } from "./getPreferredJapaneseWords";

vi.mock("./libkkc", () => ({ convertKana: () => [] }));

it("leaves Japanese to librime where libkkc is not installed", () => {
  expect(getPreferredJapaneseWords("すまほ", ["スマホ"])).toEqual([]);
  expect(getPreferredJapaneseWords("きょうはともだちとえいがをみました", [])).toEqual([]);
});
