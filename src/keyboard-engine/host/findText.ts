import { type ContextSnapshot, isDifferentApp } from "./contextSnapshot";
import { findOverlapOffset } from "./findOverlapOffset";

const INVISIBLE_CHARACTERS = /[\u200b-\u200f\u2060\ufeff\s]/g;

/**
 * Returns the distance from the caret to the end of the tracked text (the selected text in
 * `target`). Null if the reported text can't be located in `target`.
 */
export function getDistanceToTargetEnd(
  target: ContextSnapshot,
  current: ContextSnapshot,
): number | null {
  const targetEnd = target.textBeforeCursor.length + target.selectedText.length;
  const caretOffset = current.textBeforeCursor.length + current.selectedText.length;
  const currentStart = findReportedOffset(target, current, targetEnd - caretOffset);
  return currentStart === null ? null : targetEnd - currentStart - caretOffset;
}

/**
 * Returns whether two snapshots, taken at different times, may show the same field with the same
 * text.
 */
export function isSameField(a: ContextSnapshot, b: ContextSnapshot): boolean {
  if (isDifferentApp(a, b) || a.keyboardType !== b.keyboardType) return false;
  const offset = findReportedOffset(a, b);
  return offset !== null && findReportedOffset(b, a, -offset) !== null;
}

/**
 * Returns the offset of the reported text within the known text. Null if the texts don't match, or
 * if a part of the known text was deleted.
 */
function findReportedOffset(
  { fullText: knownText }: ContextSnapshot,
  current: ContextSnapshot,
  expectedOffset?: number,
): number | null {
  const offset = findOverlapOffset(knownText, current.fullText, expectedOffset);
  if (offset === null) return null;
  const end = offset + current.fullText.length;
  const hasMatchingStart = offset <= 0 || mayHaveUnreportedText(current.textBeforeCursor, current);
  const hasMatchingEnd =
    end >= knownText.length || mayHaveUnreportedText(current.textAfterCursor, current);
  return hasMatchingStart && hasMatchingEnd ? offset : null;
}

/**
 * For each host app, the length of the longest text that it has reported before or after the caret.
 */
const maxReportedLengths = new Map<string, number>();

/**
 * Returns whether the host app may have omitted text on this side of the caret. If the app has
 * reported longer texts before, it hasn't omitted anything. `current` must be an unchanged report,
 * because this function also updates `maxReportedLengths`.
 */
export function mayHaveUnreportedText(reportedSide: string, current: ContextSnapshot): boolean {
  const { hostAppBundleId, textBeforeCursor, textAfterCursor } = current;
  const sideLengths = [textBeforeCursor.length, textAfterCursor.length];
  const maxLength = Math.max(maxReportedLengths.get(hostAppBundleId) ?? 0, ...sideLengths);
  maxReportedLengths.set(hostAppBundleId, maxLength);
  return reportedSide !== "" && reportedSide.length >= maxLength - 1;
}

/**
 * Returns whether the caret is between `textBefore` and `textAfter`, as far as the host app reports
 * them. If the caret is inside the tracked text, `trackedTextAfter` is the part between the caret
 * and `textAfter`.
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
    mayHaveUnreportedText(textAfterCursor, current);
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
  (a !== "" && b !== "" && (a.startsWith(b) || b.startsWith(a))) ||
  hasOnlyInvisibleCharacters(a + b);

/**
 * Returns whether a string has no visible characters. Some host apps temporarily add invisible
 * characters at the end of the field.
 */
export const hasOnlyInvisibleCharacters = (text: string) =>
  text.replace(INVISIBLE_CHARACTERS, "") === "";

/**
 * How text fields may change inserted text: not at all, to capitals, without leading whitespace, or
 * without line breaks. They may also truncate it.
 */
const FIELD_TEXT_TRANSFORMS: readonly ((text: string) => string)[] = [
  (text) => text,
  (text) => text.toUpperCase(),
  (text) => text.trimStart(),
  (text) => text.replaceAll("\n", ""),
];

/**
 * Returns whether the field contains `insertedText` at the position of the caret in
 * `beforeSnapshot`.
 */
export function isTextInserted(
  insertedText: string,
  beforeSnapshot: ContextSnapshot,
  current: ContextSnapshot,
): boolean {
  const expectedTextBefore = beforeSnapshot.textBeforeCursor + insertedText;
  // If only whitespace is missing at the start of the field, assume that the field has trimmed it.
  const isTrimmed =
    beforeSnapshot.textBeforeCursor === "" && insertedText.trimStart() === current.textBeforeCursor;
  const hasMatchingStart =
    expectedTextBefore === current.textBeforeCursor ||
    (!isTrimmed && mayHaveUnreportedText(current.textBeforeCursor, current));
  const hasMatchingEnd = expectedTextBefore.endsWith(current.textBeforeCursor);
  return (
    hasMatchingEnd &&
    hasMatchingStart &&
    isCaretBetween(expectedTextBefore, beforeSnapshot.textAfterCursor, current)
  );
}

/**
 * Returns whether the field may have truncated the inserted text although the report matches. For
 * example, if the host app reports only the end of "no, no, no", the number of repetitions is
 * unknown.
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
 * Returns whether the field has trimmed the leading whitespace of `sentText`, which was inserted at
 * the start of the field. Such fields don't move the caret back, so it ends up inside the text after
 * the insertion.
 */
function isTextTrimmedAtStart(
  sentText: string,
  beforeSnapshot: ContextSnapshot,
  current: ContextSnapshot,
): boolean {
  const { textBeforeCursor, textAfterCursor } = beforeSnapshot;
  const trimmedText = sentText.trimStart();
  const trimmedLength = sentText.length - trimmedText.length;
  if (textBeforeCursor !== "" || trimmedLength === 0) return false;
  return isTextInserted(
    trimmedText + textAfterCursor.slice(0, trimmedLength),
    { ...beforeSnapshot, textAfterCursor: textAfterCursor.slice(trimmedLength) },
    current,
  );
}

/**
 * Returns the text that the field contains after `sentText` was inserted, because fields may
 * truncate or change text. Null if this is unclear, for example because the report matches both
 * "no, no" and "no, no, no".
 */
export function findInsertedText(
  sentText: string,
  beforeSnapshot: ContextSnapshot,
  current: ContextSnapshot,
): string | null {
  const matches = new Set<string>();
  // Include length 0, because a full field accepts no text at all.
  for (let length = sentText.length; length >= 0; length--) {
    const acceptedText = sentText.slice(0, length);
    for (const transform of FIELD_TEXT_TRANSFORMS) {
      const insertedText = transform(acceptedText);
      if (isTextInserted(insertedText, beforeSnapshot, current)) matches.add(insertedText);
    }
    if (isTextTrimmedAtStart(acceptedText, beforeSnapshot, current))
      matches.add(acceptedText.trimStart());
  }
  const [match, otherMatch] = matches;
  return match && otherMatch === undefined ? match : null;
}
