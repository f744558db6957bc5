import {
  type ContextSnapshot,
  readContextSnapshot,
  withCaretOutsideSurrogatePair,
} from "./contextSnapshot";
import { findInsertedText, isTextInserted, mayBeTruncated } from "./findText";
import { HostEventLog } from "./HostEventLog";
import { keyboardInputService } from "./keyboardInputService";
import { textModifierService } from "./textModifierService";

export interface InsertedText {
  /** The inserted text as the field contains it. Fields may truncate or change inserted text. */
  text: string;
  /** The field before the insertion. Its `selectedText` is the text that was replaced. */
  beforeSnapshot: ContextSnapshot;
}

/**
 * Inserts text at the caret, or replaces the selection. Resolves to null if it is unclear what the
 * field contains afterwards.
 */
export async function insertTrackedText(text: string): Promise<InsertedText | null> {
  const initialSnapshot = withCaretOutsideSurrogatePair(await readContextSnapshot());
  const eventLog = new HostEventLog();
  try {
    // Commit the composing text first. Otherwise, the insertion would replace it.
    await Promise.all([
      keyboardInputService.unmarkText(),
      textModifierService.insertText(text, { savedSnapshot: initialSnapshot }),
    ]);
    // If the user tapped elsewhere just before the insertion, the host app first reports the new
    // position of the caret.
    let beforeSnapshot = initialSnapshot;
    const completeState = await eventLog.waitForState((state) => {
      if (isTextInserted(text, beforeSnapshot, state)) return true;
      beforeSnapshot = withCaretOutsideSurrogatePair(state);
      return false;
    });
    if (completeState)
      return mayBeTruncated(text, beforeSnapshot, completeState) ? null : { text, beforeSnapshot };
    if (eventLog.hasLostFocus) return null;
    const lastState = eventLog.checkedStates.at(-1);
    // Some host apps report their text too late or never. Assume that the text was inserted.
    if (!lastState?.fullText && (!lastState || (await keyboardInputService.hasInputText()))) {
      return { text, beforeSnapshot: initialSnapshot };
    }
    beforeSnapshot = initialSnapshot;
    for (const state of eventLog.checkedStates) {
      const insertedText = findInsertedText(text, beforeSnapshot, state);
      // Use the first match. If the user has selected the new text in the meantime, a later state
      // would match as well, as if the text had replaced that selection.
      if (insertedText !== null) return { text: insertedText, beforeSnapshot };
      beforeSnapshot = withCaretOutsideSurrogatePair(state);
    }
    return null;
  } finally {
    eventLog.unsubscribe();
  }
}
