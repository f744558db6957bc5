import { stringFindCrossOverlapLength } from "../../foundation/text/stringFindCrossOverlapLength";

/**
 * Minimum overlap, in UTF-16 code units, for two strings to count as parts of the same text. A
 * shorter string must be completely contained in the other one.
 */
const MIN_OVERLAP_LENGTH = 5;

/**
 * Returns the offset of the reported text within the known text: negative if the reported text
 * starts earlier, null if the overlap is too short. If several offsets match because the text
 * repeats itself, prefers `expectedOffset`.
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
  // If the texts overlap at both ends, assume that the shorter overlap is a coincidence.
  return overlapAtEnd >= overlapAtStart
    ? knownText.length - overlapAtEnd
    : overlapAtStart - reportedText.length;
}

/** Returns whether the texts match at this offset and the overlap is long enough. */
function hasOverlapAt(knownText: string, reportedText: string, offset: number): boolean {
  const overlap = knownText.slice(Math.max(0, offset), Math.max(0, offset + reportedText.length));
  const requiredLength = Math.min(MIN_OVERLAP_LENGTH, knownText.length, reportedText.length);
  return overlap.length >= requiredLength && reportedText.startsWith(overlap, Math.max(0, -offset));
}
