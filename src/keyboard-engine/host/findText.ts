import { type ContextSnapshot, isDifferentApp } from "./contextSnapshot";
import { findOverlapOffset } from "./findOverlapOffset";

const INVISIBLE_CHARACTERS = /[\u200b-\u200f\u2060\ufeff\s]/g;

/**
 * How far the caret has to move to the end of the text that is selected in `target`. Null if the
 * reported text can't be located in `target`.
 */
export function getDistanceToTextEnd(
  target: ContextSnapshot,
  current: ContextSnapshot,
): number | null {
  const targetEnd = target.textBeforeCursor.length + target.selectedText.length;
  const caretOffset = current.textBeforeCursor.length + current.selectedText.length;
  const currentStart = findReportedOffset(target, current, targetEnd - caretOffset);
  return currentStart === null ? null : targetEnd - currentStart - caretOffset;
}

/** Whether two snapshots, taken at different times, may show the same field with the same text. */
export function isSameField(a: ContextSnapshot, b: ContextSnapshot): boolean {
  if (isDifferentApp(a, b) || a.keyboardType !== b.keyboardType) return false;
  const offset = findReportedOffset(a, b);
  return offset !== null && findReportedOffset(b, a, -offset) !== null;
}

/**
 * Offset of the reported text within the known text. Null if the texts don't match, or if the
 * reported text is complete but lacks a part of the known one.
 */
function findReportedOffset(
  { fullText: knownText }: ContextSnapshot,
  current: ContextSnapshot,
  expectedOffset?: number,
): number | null {
  const offset = findOverlapOffset(knownText, current.fullText, expectedOffset);
  if (offset === null) return null;
  const end = offset + current.fullText.length;
  const hasMatchingStart = offset <= 0 || mayHaveMoreText(current.textBeforeCursor, current);
  const hasMatchingEnd =
    end >= knownText.length || mayHaveMoreText(current.textAfterCursor, current);
  return hasMatchingStart && hasMatchingEnd ? offset : null;
}

/** The longest text that each host app has reported on one side of the caret. */
const maxReportedLengths = new Map<string, number>();

/**
 * Whether the field may contain more text on this side of the caret than the host app has reported.
 * If it has reported longer texts before, this one is complete.
 */
export function mayHaveMoreText(reportedSide: string, current: ContextSnapshot): boolean {
  const { hostAppBundleId, textBeforeCursor, textAfterCursor } = current;
  const sideLengths = [textBeforeCursor.length, textAfterCursor.length];
  const maxLength = Math.max(maxReportedLengths.get(hostAppBundleId) ?? 0, ...sideLengths);
  maxReportedLengths.set(hostAppBundleId, maxLength);
  return reportedSide !== "" && reportedSide.length >= maxLength - 1;
}

/**
 * Whether the caret is between these two texts, as far as the host app reports them.
 * `trackedTextAfter` is a part of the keyboard's own text between the caret and `textAfter`.
 */
export function isCaretBetween(
  textBefore: string,
  textAfter: string,
  current: ContextSnapshot,
  trackedTextAfter = "",
): boolean {
  const { textBeforeCursor, selectedText, textAfterCursor } = current;
  const remainingTextAfter = textAfterCursor.slice(trackedTextAfter.length);
  const isTruncated =
    trackedTextAfter !== "" &&
    remainingTextAfter === "" &&
    mayHaveMoreText(textAfterCursor, current);
  return (
    selectedText === "" &&
    haveSameEnd(textBefore, textBeforeCursor) &&
    trackedTextAfter.startsWith(textAfterCursor.slice(0, trackedTextAfter.length)) &&
    (isTruncated || haveSameStart(textAfter, remainingTextAfter))
  );
}

export const haveSameEnd = (a: string, b: string) =>
  a && b ? a.endsWith(b) || b.endsWith(a) : a === b;

const haveSameStart = (a: string, b: string) =>
  (a !== "" && b !== "" && (a.startsWith(b) || b.startsWith(a))) || isInvisible(a + b);

/**
 * Whether a text has no visible characters. Some host apps add such a text at the end of the field
 * and remove it again.
 */
export const isInvisible = (text: string) => text.replace(INVISIBLE_CHARACTERS, "") === "";

/** What fields do to inserted text, apart from truncating it. */
const FIELD_TRANSFORMS: readonly ((text: string) => string)[] = [
  (text) => text,
  (text) => text.toUpperCase(),
  (text) => text.trimStart(),
  (text) => text.replaceAll("\n", ""),
];

/** Whether the field contains the inserted text where the caret was in `beforeSnapshot`. */
export function isTextInserted(
  insertedText: string,
  beforeSnapshot: ContextSnapshot,
  current: ContextSnapshot,
): boolean {
  const expectedTextBefore = beforeSnapshot.textBeforeCursor + insertedText;
  const hasMatchingStart =
    expectedTextBefore === current.textBeforeCursor ||
    mayHaveMoreText(current.textBeforeCursor, current);
  const hasMatchingEnd = expectedTextBefore.endsWith(current.textBeforeCursor);
  return (
    hasMatchingEnd &&
    hasMatchingStart &&
    isCaretBetween(expectedTextBefore, beforeSnapshot.textAfterCursor, current)
  );
}

/**
 * Whether the report would look the same if the field had truncated the inserted text. For example,
 * if only the end of "no, no, no" is reported, the number of repetitions is unknown.
 */
export function mayBeTruncated(
  insertedText: string,
  beforeSnapshot: ContextSnapshot,
  current: ContextSnapshot,
): boolean {
  for (let length = insertedText.length - 1; length >= 0; length--) {
    if (isTextInserted(insertedText.slice(0, length), beforeSnapshot, current)) return true;
  }
  return false;
}

/**
 * Returns what the field has made of a text that was inserted at the caret. Null if the report
 * doesn't match, or matches several results, such as "no, no" and "no, no, no".
 */
export function findInsertedText(
  sentText: string,
  beforeSnapshot: ContextSnapshot,
  current: ContextSnapshot,
): string | null {
  const matches = new Set<string>();
  // Down to length 0, because a full field accepts nothing.
  for (let length = sentText.length; length >= 0; length--) {
    for (const transform of FIELD_TRANSFORMS) {
      const insertedText = transform(sentText.slice(0, length));
      if (isTextInserted(insertedText, beforeSnapshot, current)) matches.add(insertedText);
    }
  }
  const [match, otherMatch] = matches;
  return match && otherMatch === undefined ? match : null;
}
