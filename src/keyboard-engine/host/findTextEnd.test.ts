import { expect, it, vi } from "vitest";
import { findTextEnd } from "./findTextEnd";

// "[…]" is the target in the text that the keyboard remembers, "|" the caret in what the host shows.
it.each([
  ["behind the caret already", "one [two] six", "one two| six", "one two| six"],
  ["elsewhere in the same text", "one [two] six", "one two six|", "one two| six"],
  ["in a text that has grown", "one [two] six", "zero one two six|", "zero one two| six"],
  ["emoji count as the host counts them", "a [👩‍👧🇩🇪] b", "a 👩‍👧🇩🇪 b|", "a 👩‍👧🇩🇪| b"],
  ["in a window of the text", "one [two three four] six", "ee four s|", "ee four| s"],
  [
    "in a window that begins with its end",
    "one [two] six seven",
    "two six seven eight|",
    "two| six seven eight",
  ],
  [
    "in a window that ends with its start",
    "one two [three]",
    "|zero one two ",
    "zero one two three|",
  ],
  ["of all the same words where the caret stands", "ha [ha] ha", "ha ha| ha", "ha ha| ha"],
  ["not with the writer's own same words before it", "two [two]", "two two six|", "two two| six"],
  [
    "in a text that begins as it ends",
    "hello all [two] hello",
    "hello my hello all |",
    "hello my hello all two|",
  ],
  ["alone", "one [two] six", "1 two 6|", "1 two| 6"],
  ["nowhere", "one [two] six", "1 2 6|", null],
  ["out of sight", "one [two] three four", "four five|", null],
])("finds where a text ends: %s", (_, remembered, now, expected) => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const [before = "", target = "", after = ""] = remembered.split(/[[\]]/);
  const caret = now.indexOf("|");
  const saved = { textBeforeCursor: before, fullText: before + target + after };
  const end = findTextEnd(target, saved, now.replace("|", ""), caret);
  expect(end).toBe(expected?.indexOf("|") ?? null);
});
