import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { type ContextSnapshot, getContextFullText, isDifferentApp } from "./contextSnapshot";
import { findOverlapOffset } from "./findOverlapOffset";

export interface SelectedTextCaptureResult {
  success: boolean;
  contextSnapshot: ContextSnapshot;
}

/**
 * Compares the text that the host app reports now with an earlier snapshot. Both contain only the
 * text near the caret, which may have moved in the meantime.
 */
export class DocumentContextService {
  /**
   * Whether the field's text has changed. Another part of the same text doesn't count as a change.
   */
  checkSnapshotChanged(savedSnapshot: ContextSnapshot, current: KeyboardInputContext): boolean {
    if (isDifferentApp(savedSnapshot, current)) return true;
    const savedText = getContextFullText(savedSnapshot);
    const currentText = getContextFullText(current);
    if (currentText === savedText) return false;
    if (currentText.trim() === "") return true;
    return findOverlapOffset(savedText, currentText) === null;
  }

  /** Never needed, because host apps report the whole selection, however long it is. */
  needCaptureSelectedText(_selectedText: string): boolean {
    return false;
  }

  async captureSnapshotSelectedText(snapshot: ContextSnapshot): Promise<SelectedTextCaptureResult> {
    return { success: true, contextSnapshot: snapshot };
  }

  /** Extends the current snapshot by the surrounding text that an earlier snapshot contains. */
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

/**
 * Joins the texts where they overlap. `currentStart` is the offset of `currentText` in the result.
 */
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
