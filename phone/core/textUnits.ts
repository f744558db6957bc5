import { splitGraphemes } from "unicode-segmenter/grapheme";

const isHigh = (unit: number) => unit >= 0xd800 && unit <= 0xdbff;
const isLow = (unit: number) => unit >= 0xdc00 && unit <= 0xdfff;

/** True when `position` stands between the two halves of one character. */
export function isInsidePair(text: string, position: number): boolean {
  if (position <= 0 || position >= text.length) return false;
  return isHigh(text.charCodeAt(position - 1)) && isLow(text.charCodeAt(position));
}

/** Where the text before `position` ends after so many presses of backspace. */
export function deletionStart(text: string, position: number, presses: number): number {
  let at = position;
  for (let left = presses; left > 0 && at > 0; ) {
    if (text.charCodeAt(at - 1) === 10) {
      at -= at > 1 && text.charCodeAt(at - 2) === 13 ? 2 : 1;
      left--;
      continue;
    }
    // No cluster reaches over a line break, so the rest of the text need not be read.
    const lineStart = text.lastIndexOf("\n", at - 1) + 1;
    const clusters = [...splitGraphemes(text.slice(lineStart, at))];
    for (const cluster of clusters.slice(-left)) at -= cluster.length;
    left -= clusters.length;
  }
  return at;
}
