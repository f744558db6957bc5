import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { stringFindCrossOverlapLength } from "../../foundation/text/stringFindCrossOverlapLength";
import { type ContextSnapshot, getContextFullText, isOtherApp } from "./contextSnapshot";

export interface SelectedTextCaptureResult {
  success: boolean;
  contextSnapshot: ContextSnapshot;
}

/** Two windows of one text share at least so many units. */
const SURE_OVERLAP = 5;

/**
 * Compares what the host shows now with what the keyboard remembers. Both are
 * windows around a caret that may have moved.
 */
export class DocumentContextService {
  /** Whether the host's text is another one than it was, not merely another window of it. */
  checkSnapshotChanged(saved: ContextSnapshot, current: KeyboardInputContext): boolean {
    if (isOtherApp(saved, current)) return true;
    const before = getContextFullText(saved);
    const now = getContextFullText(current);
    if (now === before) return false;
    if (now.trim() === "") return true;
    if (now.includes(before) || before.includes(now)) return false;
    const sure = Math.min(SURE_OVERLAP, before.length);
    return (
      stringFindCrossOverlapLength(before, now) < sure &&
      stringFindCrossOverlapLength(now, before) < sure
    );
  }

  /** The host reports the whole selection, however long. */
  needCaptureSelectedText(_selectedText: string): boolean {
    return false;
  }

  async captureSnapshotSelectedText(snapshot: ContextSnapshot): Promise<SelectedTextCaptureResult> {
    return { success: true, contextSnapshot: snapshot };
  }

  /** Widens what the host shows now by what an earlier snapshot saw around it. */
  expandSnapshotFromHistory(
    current: ContextSnapshot,
    remembered: ContextSnapshot,
  ): ContextSnapshot {
    const known = getContextFullText(remembered);
    const shown = getContextFullText(current);
    const { document, start } = join(known, shown);
    const caret = start + current.textBeforeCursor.length;
    return {
      ...current,
      textBeforeCursor: document.slice(0, caret),
      textAfterCursor: document.slice(caret + current.selectedText.length),
      fullText: document,
      timestamp: Date.now(),
    };
  }
}

/** Both windows as one text, and where in it the shown one starts. */
function join(known: string, shown: string): { document: string; start: number } {
  const inside = known.indexOf(shown);
  if (inside >= 0) return { document: known, start: inside };
  // In a text that repeats itself the ends of the two may still look alike.
  if (shown.includes(known)) return { document: shown, start: 0 };
  const behind = stringFindCrossOverlapLength(known, shown);
  const ahead = stringFindCrossOverlapLength(shown, known);
  // Any two texts may have a space in common, or a word. The longer overlap is no accident.
  if (Math.max(behind, ahead) < SURE_OVERLAP) return { document: shown, start: 0 };
  return behind >= ahead
    ? { document: known + shown.slice(behind), start: known.length - behind }
    : { document: shown + known.slice(ahead), start: 0 };
}

export const documentContextService = new DocumentContextService();
