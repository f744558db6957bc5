import { expect, test } from "vitest";
import { cleanMarkdownText } from "./cleanMarkdownText";
import { parseImportantNotification } from "./parseImportantNotification";
import { stringFindCrossOverlapLength } from "./stringFindCrossOverlapLength";
import { stringFindOverlapLength } from "./stringFindOverlapLength";
import { stringIsVersionLessThan } from "./stringIsVersionLessThan";

test.each([
  ["See [the\nnotes](https://a.example) and [](b).", "See the\nnotes (https://a.example) and (b)."],
  ["![a picture](c.png)", "!a picture (c.png)"],
  ["## Plan\n####### seven\n#  \nnext", "Plan\n####### seven\nnext"],
  ["**bold** and __bold__, *thin* and _thin_", "bold and bold, thin and thin"],
  ["one\n***\ntwo", "one\n\n\ntwo"],
  ["* * *", "  *"],
  ["  + milk\n* bread\n- jam", "  - milk\n- bread\n- jam"],
  // Text between two asterisks is treated as italic, even if the user typed the asterisks as such.
  ["* an *apple*", " an apple*"],
  ["my_var_name, 2 * 3 * 4", "myvarname, 2  3  4"],
  [
    "_Ask_ anna_maria_k@a.example, __bo@b.example__ or [us](https://a.example/to_us_all).",
    "Ask anna_maria_k@a.example, bo@b.example or us (https://a.example/to_us_all).",
  ],
  ["1. `code`\n> quote", "1. `code`\n> quote"],
  ["", ""],
  [undefined, undefined],
])("converts the Markdown %j to the plain text %j", (markdown, plain) => {
  expect(cleanMarkdownText(markdown)).toBe(plain);
});

test.each([
  ["I like green tea", "we drink tea", {}, 4],
  ["I like green tea", "we drink tea", { startFrom: 3 }, 4],
  ["I like green tea", "we drink tea", { startFrom: 9 }, 4],
  ["hello world", "help me", { direction: "start" }, 3],
  ["", "tea", {}, 0],
  ["same", "same", { direction: "start", startFrom: 4 }, 4],
] as const)(
  "finds the longest common suffix or prefix of %j and %j (options: %j): %i characters",
  (a, b, options, length) => {
    expect(stringFindOverlapLength(a, b, options)).toBe(length);
  },
);

test.each([
  ["good morning", "morning sun", "end-start", 7],
  ["sun rises", "the sun", "start-end", 3],
  ["aaa", "aab", "end-start", 2],
  ["same", "same", "end-start", 4],
  ["one", "six", "start-end", 0],
] as const)(
  "finds the overlap between %j and %j (%s): %i characters",
  (a, b, direction, length) => {
    expect(stringFindCrossOverlapLength(a, b, { direction })).toBe(length);
  },
);

test.each([
  ["1.9.0", "1.10.0", true],
  ["1.10.0", "1.9.0", false],
  ["1.10", "1.10.0", false],
  ["1.0", "1.0.1", true],
  ["1.2.0-beta", "1.2.0", false],
  ["2", "10", true],
])("stringIsVersionLessThan(%j, %j) returns %s", (a, b, isLess) => {
  expect(stringIsVersionLessThan(a, b)).toBe(isLess);
});

test("Android-specific fields of a notification override its general fields", () => {
  const display = { title: "Hello" };
  const common = { type: "info", priority: "critical" };
  expect(parseImportantNotification({ ...common, ios: { display } })).toBeNull();
  expect(parseImportantNotification({ ...common, android: { type: "error", display } })).toEqual({
    type: "error",
    priority: "critical",
    display,
  });
});
