import { splitGraphemes } from "unicode-segmenter/grapheme";

const isHighSurrogate = (codeUnit: number) => codeUnit >= 0xd800 && codeUnit <= 0xdbff;
const isLowSurrogate = (codeUnit: number) => codeUnit >= 0xdc00 && codeUnit <= 0xdfff;

/** Returns true if `position` is between the two code units of one character. */
export function isInsideSurrogatePair(text: string, position: number): boolean {
  if (position <= 0 || position >= text.length) return false;
  return (
    isHighSurrogate(text.charCodeAt(position - 1)) && isLowSurrogate(text.charCodeAt(position))
  );
}

/**
 * Returns where the text before `position` ends after backspace has been pressed `backspaceCount`
 * times.
 */
export function findDeletionStart(text: string, position: number, backspaceCount: number): number {
  let start = position;
  for (let remainingCount = backspaceCount; remainingCount > 0 && start > 0; ) {
    if (text.charCodeAt(start - 1) === 10) {
      start -= start > 1 && text.charCodeAt(start - 2) === 13 ? 2 : 1;
      remainingCount--;
      continue;
    }
    // No character extends across a line break, so only the current line needs to be segmented.
    const lineStart = text.lastIndexOf("\n", start - 1) + 1;
    const graphemes = [...splitGraphemes(text.slice(lineStart, start))];
    for (const grapheme of graphemes.slice(-remainingCount)) start -= grapheme.length;
    remainingCount -= graphemes.length;
  }
  return start;
}
