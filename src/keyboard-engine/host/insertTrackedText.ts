import { type ContextSnapshot, moveAfterCharacter, readSnapshot } from "./contextSnapshot";
import { findInsertedText, isTextInserted, mayBeTruncated } from "./findText";
import { HostEventLog } from "./HostEventLog";
import { keyboardInputService } from "./keyboardInputService";
import { textModifierService } from "./textModifierService";

export interface WrittenText {
  /** What the field holds of it. */
  text: string;
  /** The field as it was before, with what the text has replaced. */
  before: ContextSnapshot;
}

/** Writes at the caret, over what is selected. Null when it is not known what the field holds of it. */
export async function insertTrackedText(text: string): Promise<WrittenText | null> {
  const shown = moveAfterCharacter(await readSnapshot());
  const trail = new HostEventLog();
  try {
    // What was being composed stays as it is.
    await Promise.all([
      keyboardInputService.unmarkText(),
      textModifierService.insertText(text, { savedSnapshot: shown }),
    ]);
    // The person may have tapped elsewhere just before: the host tells that first.
    let before = shown;
    const whole = await trail.waitFor((state) => {
      if (isTextInserted(text, before, state)) return true;
      before = moveAfterCharacter(state);
      return false;
    });
    if (whole) return mayBeTruncated(text, before, whole) ? null : { text, before };
    if (trail.isLeft) return null;
    const now = trail.states.at(-1);
    // A host that never tells its text, or tells it too late, may still hold it.
    if (!now?.fullText && (!now || (await keyboardInputService.hasInputText()))) {
      return { text, before: shown };
    }
    before = shown;
    for (const state of trail.states) {
      const held = findInsertedText(text, before, state);
      // The first that fits: whoever selects the new text then would seem to have had it selected before.
      if (held !== null) return { text: held, before };
      before = moveAfterCharacter(state);
    }
    return null;
  } finally {
    trail.end();
  }
}
