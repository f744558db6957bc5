import { type ContextSnapshot, isDifferentApp } from "./contextSnapshot";
import { findOverlapOffset } from "./findOverlapOffset";

const INVISIBLE_CHARACTERS = /[\u200b-\u200f\u2060\ufeff\s]/g;

/** How far the caret is from the end of a text that a snapshot has selected; null when the host does not show it. */
export function getDistanceToTextEnd(
  target: ContextSnapshot,
  current: ContextSnapshot,
): number | null {
  const targetEnd = target.textBeforeCursor.length + target.selectedText.length;
  const caretOffset = current.textBeforeCursor.length + current.selectedText.length;
  const currentStart = findReportedOffset(target, current, targetEnd - caretOffset);
  return currentStart === null ? null : targetEnd - currentStart - caretOffset;
}

/** Whether two fields, seen at different times, may be the same one with the same text. */
export function isSameField(a: ContextSnapshot, b: ContextSnapshot): boolean {
  if (isDifferentApp(a, b) || a.keyboardType !== b.keyboardType) return false;
  const offset = findReportedOffset(a, b);
  return offset !== null && findReportedOffset(b, a, -offset) !== null;
}

/** Where the shown window lies in the known one, if the field can go on where it ends. */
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

/** The most that an app has ever shown on one side of the caret. */
const maxReportedLengths = new Map<string, number>();

/** Whether the text may go on beyond this side of the caret: less than the most is all that there is. */
export function mayHaveMoreText(reportedSide: string, current: ContextSnapshot): boolean {
  const { hostAppBundleId, textBeforeCursor, textAfterCursor } = current;
  const sideLengths = [textBeforeCursor.length, textAfterCursor.length];
  const maxLength = Math.max(maxReportedLengths.get(hostAppBundleId) ?? 0, ...sideLengths);
  maxReportedLengths.set(hostAppBundleId, maxLength);
  return reportedSide !== "" && reportedSide.length >= maxLength - 1;
}

/**
 * Whether the host shows the caret between these texts, as far as it shows them.
 * Right behind the caret may still stand something of the keyboard's own.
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

/** Some hosts put a line break or an invisible mark at the end of a text, and take it away again. */
export const isInvisible = (text: string) => text.replace(INVISIBLE_CHARACTERS, "") === "";

/** What fields do to a text that they are given, beside shortening it. */
const FIELD_TRANSFORMS: readonly ((text: string) => string)[] = [
  (text) => text,
  (text) => text.toUpperCase(),
  (text) => text.trimStart(),
  (text) => text.replaceAll("\n", ""),
];

/** Whether a field holds this text where the caret stood before. */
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
 * Whether a field that has cut the text short would look the same. Of "no, no, no"
 * a window that ends within it does not show how often it stands there.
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
 * What a field has made of a text that was written at a caret. Null when it does
 * not look like it, or could be more than one thing: "no, no" or "no, no, no".
 */
export function findInsertedText(
  sentText: string,
  beforeSnapshot: ContextSnapshot,
  current: ContextSnapshot,
): string | null {
  const matches = new Set<string>();
  // None of it, too: a full field takes nothing.
  for (let length = sentText.length; length >= 0; length--) {
    for (const transform of FIELD_TRANSFORMS) {
      const insertedText = transform(sentText.slice(0, length));
      if (isTextInserted(insertedText, beforeSnapshot, current)) matches.add(insertedText);
    }
  }
  const [match, otherMatch] = matches;
  return match && otherMatch === undefined ? match : null;
}
