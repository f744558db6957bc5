import { expect, it } from "vitest";
import { getContextSnapshot } from "./contextSnapshot";
import { documentContextService } from "./documentContextService";

/**
 * Creates a snapshot from a text such as "one| two" or "one [two]". "|" marks the caret, "[…]" the
 * selection.
 */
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
  ["detects no change when only the caret has moved", "one two|", "one| two", false],
  [
    "detects no change when the host app reports more text around the caret",
    "one two|",
    "zero one two three|",
    false,
  ],
  [
    "detects no change when the host app reports a later part of the text",
    "one two three|",
    "three four five|",
    false,
  ],
  [
    "detects no change when the host app reports an earlier part of the text",
    "three four five|",
    "one two three|",
    false,
  ],
  ["detects a change when the texts overlap too little", "one two four|", "four five|", true],
  ["detects no change when text was added after a short text", "one|", "one two|", false],
  ["detects a change when a short text was replaced", "one|", "two|", true],
  ["detects no change when text was added to an empty field", "|", "one|", false],
  ["detects a change when the field was cleared", "one|", " \n|", true],
])("%s", (_, savedText, currentText, isChanged) => {
  expect(
    documentContextService.checkSnapshotChanged(
      createSnapshot(savedText),
      createSnapshot(currentText),
    ),
  ).toBe(isChanged);
});

it("detects a change when a different app contains the same text, unless the app's ID is unknown", () => {
  const savedSnapshot = createSnapshot("one|", "com.example.notes");
  expect(
    documentContextService.checkSnapshotChanged(savedSnapshot, createSnapshot("one|", "com.a.b")),
  ).toBe(true);
  expect(documentContextService.checkSnapshotChanged(savedSnapshot, createSnapshot("one|"))).toBe(
    false,
  );
});

it.each([
  ["on both sides", "tw[o th]re", "one two| three", "one tw[o th]ree"],
  [
    "before it, without repeating the overlap",
    "three| four",
    "one two three|",
    "one two three| four",
  ],
  ["after it", "zero| one two", "one two three|", "zero| one two three"],
  [
    "not if the reported text already includes it",
    "ha ha so ha ha|",
    "so ha ha|",
    "ha ha so ha ha|",
  ],
  ["not if only a space overlaps", "four |", " one two|", "four |"],
  ["after it, if the host app reports no text", "|", "one| two", "|one two"],
])(
  "extends the text that the host app reports with remembered text: %s",
  (_, currentText, rememberedText, expected) => {
    const { timestamp, ...widened } = documentContextService.expandSnapshotFromHistory(
      createSnapshot(currentText),
      createSnapshot(rememberedText),
    );
    expect(widened).toEqual({ ...createSnapshot(expected), timestamp: undefined });
  },
);
