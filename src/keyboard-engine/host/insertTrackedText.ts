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
  /** What the field holds of it. */
  text: string;
  /** The field as it was before, with what the text has replaced. */
  beforeSnapshot: ContextSnapshot;
}

/** Writes at the caret, over what is selected. Null when it is not known what the field holds of it. */
export async function insertTrackedText(text: string): Promise<InsertedText | null> {
  const initialSnapshot = withCaretOutsideSurrogatePair(await readSnapshot());
  const eventLog = new HostEventLog();
  try {
    // What was being composed stays as it is.
    await Promise.all([
      keyboardInputService.unmarkText(),
      textModifierService.insertText(text, { savedSnapshot: initialSnapshot }),
    ]);
    // The person may have tapped elsewhere just before: the host tells that first.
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
    // A host that never tells its text, or tells it too late, may still hold it.
    if (!lastState?.fullText && (!lastState || (await keyboardInputService.hasInputText()))) {
      return { text, beforeSnapshot: initialSnapshot };
    }
    beforeSnapshot = initialSnapshot;
    for (const state of eventLog.checkedStates) {
      const insertedText = findInsertedText(text, beforeSnapshot, state);
      // The first that fits: whoever selects the new text then would seem to have had it selected before.
      if (insertedText !== null) return { text: insertedText, beforeSnapshot };
      beforeSnapshot = withCaretOutsideSurrogatePair(state);
    }
    return null;
  } finally {
    eventLog.unsubscribe();
  }
}
