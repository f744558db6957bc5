import { behindCharacter, type ContextSnapshot, readSnapshot } from "./contextSnapshot";
import { HostTrail } from "./HostTrail";
import { keyboardInputService } from "./keyboardInputService";
import { textModifierService } from "./textModifierService";
import { findHeldText, isHeld, mayBeCut } from "./textPlace";

export interface WrittenText {
  /** What the field holds of it. */
  text: string;
  /** The field as it was before, with what the text has replaced. */
  before: ContextSnapshot;
}

/** Writes at the caret, over what is selected. Null when it is not known what the field holds of it. */
export async function writeOwnText(text: string): Promise<WrittenText | null> {
  const shown = behindCharacter(await readSnapshot());
  const trail = new HostTrail();
  try {
    // What was being composed stays as it is.
    await Promise.all([
      keyboardInputService.unmarkText(),
      textModifierService.insertText(text, { savedSnapshot: shown }),
    ]);
    // The person may have tapped elsewhere just before: the host tells that first.
    let before = shown;
    const whole = await trail.find((state) => {
      if (isHeld(text, before, state)) return true;
      before = behindCharacter(state);
      return false;
    });
    if (whole) return mayBeCut(text, before, whole) ? null : { text, before };
    if (trail.isLeft) return null;
    const now = trail.told.at(-1);
    // A host that never tells its text, or tells it too late, may still hold it.
    if (!now?.fullText && (!now || (await keyboardInputService.hasInputText()))) {
      return { text, before: shown };
    }
    before = shown;
    for (const state of trail.told) {
      const held = findHeldText(text, before, state);
      // The first that fits: whoever selects the new text then would seem to have had it selected before.
      if (held !== null) return { text: held, before };
      before = behindCharacter(state);
    }
    return null;
  } finally {
    trail.end();
  }
}
