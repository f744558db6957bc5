import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { type ContextSnapshot, getContextFullText, isDifferentApp } from "./contextSnapshot";
import { findOverlapOffset } from "./findOverlapOffset";

export interface SelectedTextCaptureResult {
  success: boolean;
  contextSnapshot: ContextSnapshot;
}

/**
 * Compares the text field with an earlier snapshot. Host apps may report only the text near the
 * caret, so the two may contain different parts of the same text.
 */
export class DocumentContextService {
  /**
   * Returns whether the field's text no longer matches the snapshot. Overlapping texts match,
   * because the host app may only report another part of the same text.
   */
  checkSnapshotChanged(savedSnapshot: ContextSnapshot, current: KeyboardInputContext): boolean {
    if (isDifferentApp(savedSnapshot, current)) return true;
    const savedText = getContextFullText(savedSnapshot);
    const currentText = getContextFullText(current);
    if (currentText === savedText) return false;
    if (currentText.trim() === "") return true;
    return findOverlapOffset(savedText, currentText) === null;
  }

  /**
   * Returns whether the selected text has to be read separately. This is never necessary, because
   * host apps always report the whole selection.
   */
  needCaptureSelectedText(_selectedText: string): boolean {
    return false;
  }

  async captureSnapshotSelectedText(snapshot: ContextSnapshot): Promise<SelectedTextCaptureResult> {
    return { success: true, contextSnapshot: snapshot };
  }

  /** Extends the current snapshot with surrounding text from an earlier snapshot. */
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

/** Joins two overlapping strings. `currentStart` is the offset of `currentText` in `joinedText`. */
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
