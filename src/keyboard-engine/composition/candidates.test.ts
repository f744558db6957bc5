import { expect, test } from "vitest";
import { buildMergedCandidates } from "./buildMergedCandidates";
import { EMPTY_COMPOSITION } from "./inputMethodEngineState";
import { resolvePendingContext } from "./resolvePendingContext";

/**
 * In the expected lists, "*" marks words that only the server suggested, and "+" marks words that
 * both the engine and the server suggested.
 */
test.each([
  ["A B C", "X Y", "A X* B Y* C"],
  ["A B C", "X Y A", "A+ X* Y* B C"],
  ["A B C", "X Y B", "A X* Y* B+ C"],
  ["A B C", "A X B", "A+ X* B+ C"],
  ["A B C", "B A", "A B+ C"],
  ["A B C D", "C X Y Z", "A B C+ D X* Y* Z*"],
  ["A B A", "A A", "A+ B A"],
  ["", "X Y", "X* Y*"],
  ["A B", "", "A B"],
])(
  "merges engine candidates %j and server suggestions %j into %j (* = server only, + = both)",
  (engine, server, expected) => {
    const words = (text: string) => text.split(" ").filter(Boolean);
    const merged = buildMergedCandidates(
      words(engine).map((text, index) => ({ text, comment: "", index })),
      words(server).map((text) => ({ text, code: "", followUps: [`after ${text}`] })),
    );
    const mergedWords = merged.map(({ text, index, source, followUps }) => {
      if (source) expect(followUps).toEqual([`after ${text}`]);
      return text + (source ? (index === undefined ? "*" : "+") : "");
    });
    expect(mergedWords.join(" ")).toBe(expected);
  },
);

test.each([
  ["", undefined, "nihao", ["", "nihao"]],
  ["ni hao", undefined, "nihao", ["", "nihao"]],
  ["你hao", undefined, "nihao", ["你", "hao"]],
  ["你好", undefined, "nihao", ["你好", ""]],
  ["你 hao", [1, 5], "nihao", ["你", "hao"]],
  ["안녕", [0, 0], "dkssud", ["", ""]],
  ["long", undefined, "ng", ["", "ng"]],
] as const)(
  "splits preedit %j (unconverted range %j, input %j) into converted text and remaining input %j",
  (preedit, markedRange, input, [prefix, pending]) => {
    const [selectionStart, selectionEnd] = markedRange ?? [-1, -1];
    const composition = { ...EMPTY_COMPOSITION, preedit, selectionStart, selectionEnd };
    expect(resolvePendingContext(composition, input)).toEqual({
      confirmedPrefix: prefix,
      pendingRawInput: pending,
    });
  },
);
