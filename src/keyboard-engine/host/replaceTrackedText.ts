import { splitGraphemes } from "unicode-segmenter/grapheme";
import { isPasswordField } from "../../services/voice/keyboardInputContext";
import { type ContextSnapshot, isOtherApp, readSnapshot } from "./contextSnapshot";
import { distanceToEnd, findInsertedText, isTextInserted, mayBeTruncated } from "./findText";
import { HostEventLog } from "./HostEventLog";
import { keyboardInputService } from "./keyboardInputService";
import { MAX_HOST_DELAY_MS } from "./PendingChanges";
import { type Anchor, findWithinWord, placeAnchor } from "./placeAnchor";
import { joinedWith, textModifierService } from "./textModifierService";

const ATTEMPTS = 3;

export interface Replacement {
  /** What the field has made of the new text; null when it cannot be told. */
  held: string | null;
}

/**
 * Puts a text in place of one of the keyboard's own, which the snapshot has
 * selected. Where it cannot be sure of the place it changes nothing and gives null.
 *
 * The host tells late where the caret stands, and the person may have tapped
 * elsewhere since. So one character is first taken out and given back as
 * composing text: of that the host itself keeps track, and writing it once more
 * brings the caret exactly there, wherever it has gone.
 */
export async function replaceTrackedText(
  own: ContextSnapshot,
  text: string,
): Promise<Replacement | null> {
  const change = widen(own, text);
  const trail = new HostEventLog();
  try {
    let last: ContextSnapshot | null = null;
    for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
      await keyboardInputService.waitForHost(MAX_HOST_DELAY_MS);
      const shown = await readSnapshot();
      if (trail.isLeft || isPasswordField(shown) || isOtherApp(shown, own)) return null;
      if (!shown.fullText && (await isUnseen(own))) {
        // Nothing to prove the place with: an empty field, or a host that never tells its text.
        await exchange(change);
        return { held: text };
      }
      const distance = distanceToEnd(change.own, shown);
      // When nobody has come in between, it would end as before.
      if (distance === null || (last && isSameState(last, shown))) return null;
      last = shown;
      const hold = await placeAnchor(change.own, distance, trail);
      if (hold) {
        await exchange(change, hold);
        return { held: await readHeldText(change, trail) };
      }
      if (trail.isLeft || trail.hasForeignChange) return null;
    }
    return null;
  } finally {
    trail.end();
  }
}

interface Change {
  own: ContextSnapshot;
  text: string;
  /** What of both texts stands beside the own one. */
  left: string;
  right: string;
}

/**
 * What is one character with the text's beginning can only be taken out with it.
 * At the ends of a field more is written anew: some take blanks away as soon as
 * they are first or last, and before the first character none keeps the place.
 */
function widen(own: ContextSnapshot, text: string): Change {
  const { textBeforeCursor: before, selectedText: old, textAfterCursor: after } = own;
  const joined = joinedWith(before, old);
  const open = before.slice(0, before.length - joined.length);
  const left = (after.trim() ? "" : open.slice(open.trimEnd().length)) + joined;
  const hasHold = open.trim() && findWithinWord([...splitGraphemes(before + old)]) >= 0;
  const right = hasHold ? "" : firstCharacters(before + old, after);
  return {
    own: {
      ...own,
      textBeforeCursor: before.slice(0, before.length - left.length),
      selectedText: left + old + right,
      textAfterCursor: after.slice(right.length),
    },
    text: left + text + right,
    left,
    right,
  };
}

/** The blanks at the start of a text; with nothing visible before them the first character too. */
function firstCharacters(before: string, text: string): string {
  const blanks = text.slice(0, text.length - text.trimStart().length);
  if (before.trim() || blanks === text) return blanks;
  const [first = ""] = splitGraphemes(text.slice(blanks.length));
  return blanks + first + firstCharacters(first, text.slice(blanks.length + first.length));
}

/** The caret stands behind the own text, unless a character is held there. */
async function exchange({ own, text, right }: Change, hold?: Anchor): Promise<void> {
  const options = { savedSnapshot: own };
  await Promise.all([
    hold && keyboardInputService.insertText(hold.text),
    hold && keyboardInputService.adjustTextPosition(hold.textAfter.length),
    own.selectedText && textModifierService.deleteText(own.selectedText, options),
    text && textModifierService.insertText(text, options),
  ]);
  // Some hosts get a text line by line.
  if (right) await keyboardInputService.adjustTextPosition(-right.length);
}

/** What the field holds of the new text, without what was written anew beside it. */
async function readHeldText(
  { own, text, left, right }: Change,
  trail: HostEventLog,
): Promise<string | null> {
  const whole = await trail.waitFor((state) => isTextInserted(text, own, state));
  if (whole && mayBeTruncated(text, own, whole)) return null;
  const last = trail.states.at(right ? -2 : -1);
  const held = whole || !last ? text : findInsertedText(text, own, last);
  return held?.slice(left.length, held.length - right.length) ?? null;
}

async function isUnseen(own: ContextSnapshot): Promise<boolean> {
  if (own.textBeforeCursor || own.textAfterCursor) return false;
  return !own.selectedText || keyboardInputService.hasInputText();
}

const isSameState = (a: ContextSnapshot, b: ContextSnapshot) =>
  a.textBeforeCursor === b.textBeforeCursor &&
  a.selectedText === b.selectedText &&
  a.textAfterCursor === b.textAfterCursor;
