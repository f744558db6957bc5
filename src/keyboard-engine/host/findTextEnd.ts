import { stringFindCrossOverlapLength } from "../../foundation/text/stringFindCrossOverlapLength";
import type { ContextSnapshot } from "./contextSnapshot";

/** Two windows of one text share at least so many units. */
const SURE_OVERLAP = 5;

/**
 * Where the target ends, as a position in the text that the host shows; it may
 * lie outside of that. Null when the host's text does not tell.
 */
export function findTextEnd(
  target: string,
  saved: Pick<ContextSnapshot, "textBeforeCursor" | "fullText"> | undefined,
  shown: string,
  caret: number,
): number | null {
  const known = saved ? saved.fullText : target;
  const end = (saved?.textBeforeCursor.length ?? 0) + target.length;

  // Mostly the caret stands there already. Where a text repeats itself, only this finds the right place.
  const isThere =
    end < caret ? shown.startsWith(known, caret - end) : known.startsWith(shown, end - caret);
  if (isThere) return caret;

  const inShown = shown.lastIndexOf(known);
  if (inShown >= 0) return inShown + end;
  const inKnown = known.indexOf(shown);
  if (inKnown >= 0) return end - inKnown;

  const sure = Math.min(SURE_OVERLAP, known.length);
  const behind = stringFindCrossOverlapLength(known, shown);
  const ahead = stringFindCrossOverlapLength(shown, known);
  // A text that begins as it ends overlaps on both sides: the longer one is no accident.
  if (behind >= sure && behind >= ahead) return insideOf(shown, end, known.length - behind);
  if (ahead >= sure) return shown.length - ahead + end;

  const alone = target ? shown.lastIndexOf(target) : -1;
  return alone >= 0 ? alone + target.length : null;
}

/** The host shows only what follows `start` in the known text: the target may have gone out of sight. */
function insideOf(shown: string, end: number, start: number): number | null {
  const position = end - start;
  if (position < 0) {
    console.warn("[CursorMover] 场景3a: targetText 不在当前可见的 currentFullText 中", {
      targetTextEndInContext: end,
      matchStartInTarget: start,
      targetPositionInDocumentContext: position,
    });
    return null;
  }
  if (position > shown.length) {
    console.warn("[CursorMover] 场景3a: targetText 尾部超出 currentFullText", {
      targetPositionInDocumentContext: position,
      documentContextLength: shown.length,
    });
    return null;
  }
  return position;
}
