import { expect, it, vi } from "vitest";
import type { KeyboardAppEntry } from "../../../../input-methods/keyboardSettingsState";
import { pageLabels } from "./pageLabels";

// The registry's own labels are another matter.
vi.mock("../../../../input-methods/inputMethods", () => ({
  getInputMethodByView: ({ input_method }: { input_method: string }) =>
    input_method === "unknown" ? undefined : { shortLabel: input_method },
}));

const entry = (text: string): KeyboardAppEntry => {
  const [locale = "", input_method = ""] = text.split(" ");
  return { id: text, type: "ime", language: locale, locale, input_method };
};

it.each([
  [["en-US EN"], ["EN"]],
  [
    ["en-US EN", "en-GB EN"],
    ["US", "GB"],
  ],
  [
    ["en EN", "en-GB EN"],
    ["EN", "GB"],
  ],
  [
    ["en-US EN", "de-DE DE"],
    ["EN", "DE"],
  ],
  [["zh-CN 拼"], ["拼"]],
  [
    ["zh-CN 拼", "zh-HK 拼"],
    ["简", "繁"],
  ],
  // Two of one language, told apart by their labels already.
  [
    ["zh-CN 拼", "zh-CN 九"],
    ["拼", "九"],
  ],
  [["sr-RS unknown"], ["sr-RS/unknown"]],
])("%j are called %j", (entries, labels) => {
  const all: KeyboardAppEntry[] = [{ id: "voice", type: "voice" }, ...entries.map(entry)];
  expect(pageLabels(all)).toEqual([undefined, ...labels]);
});
