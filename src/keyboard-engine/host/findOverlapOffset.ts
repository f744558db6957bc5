import { stringFindCrossOverlapLength } from "../../foundation/text/stringFindCrossOverlapLength";

/** Two windows of one text share at least so many units. */
const MIN_OVERLAP_LENGTH = 5;

/**
 * Where a window lies in a text: how many units behind the text's start, or
 * before it when negative. Null when the two have too little in common. In a
 * text that repeats itself the expected place is the right one.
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
  // A text that begins as it ends overlaps on both sides: the longer one is no accident.
  return overlapAtEnd >= overlapAtStart
    ? knownText.length - overlapAtEnd
    : overlapAtStart - reportedText.length;
}

/** Whether both say the same where they overlap, and overlap enough. */
function hasOverlapAt(knownText: string, reportedText: string, offset: number): boolean {
  const overlap = knownText.slice(Math.max(0, offset), Math.max(0, offset + reportedText.length));
  const requiredLength = Math.min(MIN_OVERLAP_LENGTH, knownText.length, reportedText.length);
  return overlap.length >= requiredLength && reportedText.startsWith(overlap, Math.max(0, -offset));
}
