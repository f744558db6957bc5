import { expect, it, vi } from "vitest";
import { getPreferredJapaneseWords } from "./getPreferredJapaneseWords";

vi.mock("./libkkc", () => ({ convertKana: () => [] }));

it("falls back to librime's Japanese candidates if libkkc is not installed", () => {
  expect(getPreferredJapaneseWords("すまほ", ["スマホ"])).toEqual([]);
  expect(getPreferredJapaneseWords("きょうはともだちとえいがをみました", [])).toEqual([]);
});
