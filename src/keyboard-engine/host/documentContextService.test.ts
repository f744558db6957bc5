import { expect, it } from "vitest";
import { getContextSnapshot } from "./contextSnapshot";
import { documentContextService } from "./documentContextService";

/**
 * Creates a snapshot from a string such as "one| two" or "one [two]". "|" marks the caret, "[…]"
 * the selection.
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
  ["still matches when only the cursor has moved", "one two|", "one| two", false],
  [
    "still matches when the host app reports more text around the cursor",
    "one two|",
    "zero one two three|",
    false,
  ],
  [
    "still matches when the host app reports a later part of the same text",
    "one two three|",
    "three four five|",
    false,
  ],
  [
    "still matches when the host app reports an earlier part of the same text",
    "three four five|",
    "one two three|",
    false,
  ],
  [
    "no longer matches when the old and the new text barely overlap",
    "one two four|",
    "four five|",
    true,
  ],
  ["still matches after the user has continued a short text", "one|", "one two|", false],
  ["no longer matches after a short text was replaced", "one|", "two|", true],
  ["still matches after text was added to an empty field", "|", "one|", false],
  ["no longer matches after the field was cleared", "one|", " \n|", true],
])("a snapshot of the text field %s", (_, savedText, currentText, isChanged) => {
  expect(
    documentContextService.checkSnapshotChanged(
      createSnapshot(savedText),
      createSnapshot(currentText),
    ),
  ).toBe(isChanged);
});

it("a snapshot of the text field doesn't match a field with the same text in a different app", () => {
  const savedSnapshot = createSnapshot("one|", "com.example.notes");
  expect(
    documentContextService.checkSnapshotChanged(savedSnapshot, createSnapshot("one|", "com.a.b")),
  ).toBe(true);
  expect(documentContextService.checkSnapshotChanged(savedSnapshot, createSnapshot("one|"))).toBe(
    false,
  );
});

it.each([
  [
    "adds remembered text on both sides of the text reported by the host app",
    "tw[o th]re",
    "one two| three",
    "one tw[o th]ree",
  ],
  [
    "adds remembered text before the reported text without duplicating their overlap",
    "three| four",
    "one two three|",
    "one two three| four",
  ],
  [
    "adds remembered text after the text reported by the host app",
    "zero| one two",
    "one two three|",
    "zero| one two three",
  ],
  [
    "adds nothing if the reported text already includes the remembered text",
    "ha ha so ha ha|",
    "so ha ha|",
    "ha ha so ha ha|",
  ],
  [
    "adds nothing if the reported and the remembered text overlap only in a space",
    "four |",
    " one two|",
    "four |",
  ],
  [
    "adds the remembered text after the cursor if the host app reports no text",
    "|",
    "one| two",
    "|one two",
  ],
])("expandSnapshotFromHistory() %s", (_, currentText, rememberedText, expected) => {
  const { timestamp, ...widened } = documentContextService.expandSnapshotFromHistory(
    createSnapshot(currentText),
    createSnapshot(rememberedText),
  );
  expect(widened).toEqual({ ...createSnapshot(expected), timestamp: undefined });
});
