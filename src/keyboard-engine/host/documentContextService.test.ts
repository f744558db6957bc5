import { expect, it } from "vitest";
import { getContextSnapshot } from "./contextSnapshot";
import { documentContextService } from "./documentContextService";

/** "|" is the caret, "[…]" the selection. */
function createSnapshot(text: string, hostAppBundleId = "") {
  const [textBefore = "", secondPart = "", thirdPart] = text.split(/[[\]|]/);
  return getContextSnapshot({
    hostAppBundleId,
    textBeforeCursor: textBefore,
    selectedText: thirdPart === undefined ? "" : secondPart,
    textAfterCursor: thirdPart ?? secondPart,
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
])("tells a changed text from a moved window: %s", (_, savedText, currentText, isChanged) => {
  expect(
    documentContextService.checkSnapshotChanged(
      createSnapshot(savedText),
      createSnapshot(currentText),
    ),
  ).toBe(isChanged);
});

it("takes the same text in another app for another one", () => {
  const savedSnapshot = createSnapshot("one|", "com.example.notes");
  expect(
    documentContextService.checkSnapshotChanged(savedSnapshot, createSnapshot("one|", "com.a.b")),
  ).toBe(true);
  expect(documentContextService.checkSnapshotChanged(savedSnapshot, createSnapshot("one|"))).toBe(
    false,
  );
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
])("widens a window by what was seen before: %s", (_, currentText, rememberedText, expected) => {
  const { timestamp, ...widened } = documentContextService.expandSnapshotFromHistory(
    createSnapshot(currentText),
    createSnapshot(rememberedText),
  );
  expect(widened).toEqual({ ...createSnapshot(expected), timestamp: undefined });
});
