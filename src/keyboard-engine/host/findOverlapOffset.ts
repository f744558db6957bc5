import { stringFindCrossOverlapLength } from "../../foundation/text/stringFindCrossOverlapLength";

/** Parts of the same text must overlap by at least this many UTF-16 code units. */
const MIN_OVERLAP_LENGTH = 5;

/**
 * Returns the offset of the reported text within the known text. It is negative if the reported
 * text starts earlier, and null if the texts overlap too little. If the text repeats itself,
 * several offsets match, and `expectedOffset` takes precedence.
 */
export function findOverlapOffset(
  knownText: string,
  reportedText: string,
  expectedOffset?: number,
): number | null {
  if (expectedOffset !== undefined && hasOverlapAt(knownText, reportedText, expectedOffset))
    return expectedOffset;
  const offsetInKnown = knownText.indexOf(reportedText);
  if (offsetInKnown >= 0) return offsetInKnown;
  const offsetInReported = reportedText.lastIndexOf(knownText);
  if (offsetInReported >= 0) return -offsetInReported;
  const overlapAtEnd = stringFindCrossOverlapLength(knownText, reportedText);
  const overlapAtStart = stringFindCrossOverlapLength(reportedText, knownText);
  if (Math.max(overlapAtEnd, overlapAtStart) < Math.min(MIN_OVERLAP_LENGTH, knownText.length))
    return null;
  // If the texts overlap at both ends, the shorter overlap is a coincidence.
  return overlapAtEnd >= overlapAtStart
    ? knownText.length - overlapAtEnd
    : overlapAtStart - reportedText.length;
}

/** Whether the texts are equal where they overlap at this offset, and overlap enough. */
function hasOverlapAt(knownText: string, reportedText: string, offset: number): boolean {
  const overlap = knownText.slice(Math.max(0, offset), Math.max(0, offset + reportedText.length));
  const requiredLength = Math.min(MIN_OVERLAP_LENGTH, knownText.length, reportedText.length);
  return overlap.length >= requiredLength && reportedText.startsWith(overlap, Math.max(0, -offset));
}
