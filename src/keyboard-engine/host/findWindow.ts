import { stringFindCrossOverlapLength } from "../../foundation/text/stringFindCrossOverlapLength";

/** Two windows of one text share at least so many units. */
const SURE_OVERLAP = 5;

/**
 * Where a window lies in a text: how many units behind the text's start, or
 * before it when negative. Null when the two have too little in common. In a
 * text that repeats itself the expected place is the right one.
 */
export function findWindow(text: string, window: string, expected?: number): number | null {
  if (expected !== undefined && agree(text, window, expected)) return expected;
  const inside = text.indexOf(window);
  if (inside >= 0) return inside;
  const around = window.lastIndexOf(text);
  if (around >= 0) return -around;
  const behind = stringFindCrossOverlapLength(text, window);
  const ahead = stringFindCrossOverlapLength(window, text);
  if (Math.max(behind, ahead) < Math.min(SURE_OVERLAP, text.length)) return null;
  // A text that begins as it ends overlaps on both sides: the longer one is no accident.
  return behind >= ahead ? text.length - behind : ahead - window.length;
}

/** Whether both say the same where they overlap, and overlap enough. */
function agree(text: string, window: string, at: number): boolean {
  const shared = text.slice(Math.max(0, at), Math.max(0, at + window.length));
  const sure = Math.min(SURE_OVERLAP, text.length, window.length);
  return shared.length >= sure && window.startsWith(shared, Math.max(0, -at));
}
