import {
  type ContextSnapshot,
  readSnapshot,
  withCaretOutsideSurrogatePair,
} from "./contextSnapshot";
import { findInsertedText, isTextInserted, mayBeTruncated } from "./findText";
import { HostEventLog } from "./HostEventLog";
import { keyboardInputService } from "./keyboardInputService";
import { textModifierService } from "./textModifierService";

export interface InsertedText {
  /** What the field contains of the text, which it may truncate or change. */
  text: string;
  /** The field before the insertion. Its `selectedText` is what the text has replaced. */
  beforeSnapshot: ContextSnapshot;
}

/**
 * Inserts a text at the caret, or replaces the selection. Resolves to null if it is unknown what
 * the field contains of the text.
 */
export async function insertTrackedText(text: string): Promise<InsertedText | null> {
  const initialSnapshot = withCaretOutsideSurrogatePair(await readSnapshot());
  const eventLog = new HostEventLog();
  try {
    // Turns composing text into ordinary text. Otherwise, the insertion would replace it.
    await Promise.all([
      keyboardInputService.unmarkText(),
      textModifierService.insertText(text, { savedSnapshot: initialSnapshot }),
    ]);
    // If the user has tapped elsewhere just before, the host app reports that first.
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
    // Some host apps report their text too late or never. The text has probably been inserted.
    if (!lastState?.fullText && (!lastState || (await keyboardInputService.hasInputText()))) {
      return { text, beforeSnapshot: initialSnapshot };
    }
    beforeSnapshot = initialSnapshot;
    for (const state of eventLog.checkedStates) {
      const insertedText = findInsertedText(text, beforeSnapshot, state);
      // The first match counts. If the user then selects the new text, a later state would match,
      // too, as if the text had replaced that selection.
      if (insertedText !== null) return { text: insertedText, beforeSnapshot };
      beforeSnapshot = withCaretOutsideSurrogatePair(state);
    }
    return null;
  } finally {
    eventLog.unsubscribe();
  }
}
