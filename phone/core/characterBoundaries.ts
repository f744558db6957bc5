import { splitGraphemes } from "unicode-segmenter/grapheme";

const isHighSurrogate = (codeUnit: number) => codeUnit >= 0xd800 && codeUnit <= 0xdbff;
const isLowSurrogate = (codeUnit: number) => codeUnit >= 0xdc00 && codeUnit <= 0xdfff;

/** Returns whether `position` is inside a surrogate pair. */
export function isInsideSurrogatePair(text: string, position: number): boolean {
  if (position <= 0 || position >= text.length) return false;
  return (
    isHighSurrogate(text.charCodeAt(position - 1)) && isLowSurrogate(text.charCodeAt(position))
  );
}

/**
 * Returns the start of the text that `backspaceCount` backspaces would delete before `position`.
 */
export function findDeletionStart(text: string, position: number, backspaceCount: number): number {
  let start = position;
  for (let remainingCount = backspaceCount; remainingCount > 0 && start > 0; ) {
    if (text.charCodeAt(start - 1) === 10) {
      start -= start > 1 && text.charCodeAt(start - 2) === 13 ? 2 : 1;
      remainingCount--;
      continue;
    }
    // Segment only the current line, because no character extends across a line break.
    const lineStart = text.lastIndexOf("\n", start - 1) + 1;
    const graphemes = [...splitGraphemes(text.slice(lineStart, start))];
    for (const grapheme of graphemes.slice(-remainingCount)) start -= grapheme.length;
    remainingCount -= graphemes.length;
  }
  return start;
}
