import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { type ContextSnapshot, getContextFullText, isDifferentApp } from "./contextSnapshot";
import { findOverlapOffset } from "./findOverlapOffset";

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
  checkSnapshotChanged(savedSnapshot: ContextSnapshot, current: KeyboardInputContext): boolean {
    if (isDifferentApp(savedSnapshot, current)) return true;
    const savedText = getContextFullText(savedSnapshot);
    const currentText = getContextFullText(current);
    if (currentText === savedText) return false;
    if (currentText.trim() === "") return true;
    return findOverlapOffset(savedText, currentText) === null;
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
    const rememberedText = getContextFullText(remembered);
    const currentText = getContextFullText(current);
    const { joinedText, currentStart } = joinOverlappingTexts(rememberedText, currentText);
    const caretOffset = currentStart + current.textBeforeCursor.length;
    return {
      ...current,
      textBeforeCursor: joinedText.slice(0, caretOffset),
      textAfterCursor: joinedText.slice(caretOffset + current.selectedText.length),
      fullText: joinedText,
      timestamp: Date.now(),
    };
  }
}

/** Both windows as one text, and where in it the shown one starts. */
function joinOverlappingTexts(
  rememberedText: string,
  currentText: string,
): { joinedText: string; currentStart: number } {
  const offset = findOverlapOffset(rememberedText, currentText);
  if (offset === null) return { joinedText: currentText, currentStart: 0 };
  const textBefore = currentText.slice(0, Math.max(0, -offset));
  const textAfter = currentText.slice(Math.max(0, rememberedText.length - offset));
  return { joinedText: textBefore + rememberedText + textAfter, currentStart: Math.max(0, offset) };
}

export const documentContextService = new DocumentContextService();
