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
  ["sees no change when only the caret has moved", "one two|", "one| two", false],
  [
    "sees no change when the host reports more text around the caret",
    "one two|",
    "zero one two three|",
    false,
  ],
  [
    "sees no change when the caret has moved to later text",
    "one two three|",
    "three four five|",
    false,
  ],
  [
    "sees no change when the caret has moved to earlier text",
    "three four five|",
    "one two three|",
    false,
  ],
  ["sees a change when the texts overlap too little", "one two four|", "four five|", true],
  ["sees no change when a short text is still there", "one|", "one two|", false],
  ["sees a change when a short text has disappeared", "one|", "two|", true],
  ["sees no change when text was added to an empty field", "|", "one|", false],
  ["sees a change when the field was cleared", "one|", " \n|", true],
])("%s", (_, savedText, currentText, isChanged) => {
  expect(
    documentContextService.checkSnapshotChanged(
      createSnapshot(savedText),
      createSnapshot(currentText),
    ),
  ).toBe(isChanged);
});

it("sees a change when another app contains the same text, unless the app is unknown", () => {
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
    "nowhere, if the reported text already includes it",
    "ha ha so ha ha|",
    "so ha ha|",
    "ha ha so ha ha|",
  ],
  ["nowhere, if only a space overlaps", "four |", " one two|", "four |"],
  ["after it, if the host reports no text", "|", "one| two", "|one two"],
])(
  "adds remembered text to the text that the host reports: %s",
  (_, currentText, rememberedText, expected) => {
    const { timestamp, ...widened } = documentContextService.expandSnapshotFromHistory(
      createSnapshot(currentText),
      createSnapshot(rememberedText),
    );
    expect(widened).toEqual({ ...createSnapshot(expected), timestamp: undefined });
  },
);
