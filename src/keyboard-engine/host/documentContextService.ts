import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { type ContextSnapshot, getContextFullText, isOtherApp } from "./contextSnapshot";
import { findWindow } from "./findWindow";

export interface SelectedTextCaptureResult {
  success: boolean;
  contextSnapshot: ContextSnapshot;
}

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
    return findWindow(before, now) === null;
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
  const at = findWindow(known, shown);
  if (at === null) return { document: shown, start: 0 };
  const ahead = shown.slice(0, Math.max(0, -at));
  const behind = shown.slice(Math.max(0, known.length - at));
  return { document: ahead + known + behind, start: Math.max(0, at) };
}

export const documentContextService = new DocumentContextService();
