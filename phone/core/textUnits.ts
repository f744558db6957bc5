import { splitGraphemes } from "unicode-segmenter/grapheme";

const isHigh = (unit: number) => unit >= 0xd800 && unit <= 0xdbff;
const isLow = (unit: number) => unit >= 0xdc00 && unit <= 0xdfff;

/** True when `position` stands between the two halves of one character. */
export function isInsidePair(text: string, position: number): boolean {
  if (position <= 0 || position >= text.length) return false;
  return isHigh(text.charCodeAt(position - 1)) && isLow(text.charCodeAt(position));
}

/** Where the grapheme cluster before `position` begins. */
export function clusterStart(text: string, position: number): number {
  if (position <= 0) return 0;
  if (text.charCodeAt(position - 1) === 10) {
    return position > 1 && text.charCodeAt(position - 2) === 13 ? position - 2 : position - 1;
  }
  // No cluster reaches over a line break, so the rest of the text need not be read.
  const lineStart = text.lastIndexOf("\n", position - 1) + 1;
  let last = "";
  for (const cluster of splitGraphemes(text.slice(lineStart, position))) last = cluster;
  return position - last.length;
}
