import { expect, it } from "vitest";
import { getContextSnapshot } from "./contextSnapshot";
import { documentContextService } from "./documentContextService";

/** "|" is the caret, "[…]" the selection. */
function snapshot(text: string, hostAppBundleId = "") {
  const [before = "", second = "", third] = text.split(/[[\]|]/);
  return getContextSnapshot({
    hostAppBundleId,
    textBeforeCursor: before,
    selectedText: third === undefined ? "" : second,
    textAfterCursor: third ?? second,
  });
}

it.each([
  ["the same text", "one two|", "one| two", false],
  ["a window that has grown", "one two|", "zero one two three|", false],
  ["a window that has moved on", "one two three|", "three four five|", false],
  ["a window that has moved back", "three four five|", "one two three|", false],
  ["too little in common", "one two four|", "four five|", true],
  ["a short text that is still there", "one|", "one two|", false],
  ["a short text that is gone", "one|", "two|", true],
  ["an empty text that was written in", "|", "one|", false],
  ["a text that was emptied", "one|", " \n|", true],
])("tells a changed text from a moved window: %s", (_, saved, now, isChanged) => {
  expect(documentContextService.checkSnapshotChanged(snapshot(saved), snapshot(now))).toBe(
    isChanged,
  );
});

it("takes the same text in another app for another one", () => {
  const saved = snapshot("one|", "com.example.notes");
  expect(documentContextService.checkSnapshotChanged(saved, snapshot("one|", "com.a.b"))).toBe(
    true,
  );
  expect(documentContextService.checkSnapshotChanged(saved, snapshot("one|"))).toBe(false);
});

it.each([
  ["inside what was seen", "tw[o th]re", "one two| three", "one tw[o th]ree"],
  ["behind it, the shared part once", "three| four", "one two three|", "one two three| four"],
  ["before it", "zero| one two", "one two three|", "zero| one two three"],
  [
    "on both sides of it, in a text that repeats itself",
    "ha ha so ha ha|",
    "so ha ha|",
    "ha ha so ha ha|",
  ],
  ["with no more than a space in common", "four |", " one two|", "four |"],
  ["with nothing shown", "|", "one| two", "|one two"],
])("widens a window by what was seen before: %s", (_, now, remembered, expected) => {
  const { timestamp, ...widened } = documentContextService.expandSnapshotFromHistory(
    snapshot(now),
    snapshot(remembered),
  );
  expect(widened).toEqual({ ...snapshot(expected), timestamp: undefined });
});
