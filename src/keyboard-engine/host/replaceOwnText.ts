import { splitGraphemes } from "unicode-segmenter/grapheme";
import { isPasswordField } from "../../services/voice/keyboardInputContext";
import { type ContextSnapshot, isOtherApp, readSnapshot } from "./contextSnapshot";
import { HostTrail } from "./HostTrail";
import { keyboardInputService } from "./keyboardInputService";
import { joinedWith, textModifierService } from "./textModifierService";
import { distanceToEnd, findHeldText, isBetween, isHeld } from "./textPlace";

/** So many units beside a text tell it from the same words elsewhere. */
const NEIGHBOUR = 5;
const ATTEMPTS = 3;

/**
 * Puts a text in place of one of the keyboard's own, which the snapshot has
 * selected, and gives what the field then holds there. Where it cannot be sure
 * of the place it changes nothing and gives null.
 *
 * The host tells late where the caret stands, and the person may have tapped
 * elsewhere since. So one character is first taken out and given back as
 * composing text: of that the host itself keeps track, and writing it once more
 * brings the caret exactly there, wherever it has gone.
 */
export async function replaceOwnText(own: ContextSnapshot, text: string): Promise<string | null> {
  const change = widen(own, text);
  const trail = new HostTrail();
  try {
    let last: ContextSnapshot | null = null;
    for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
      await keyboardInputService.reported();
      const shown = await readSnapshot();
      if (trail.isLeft || isPasswordField(shown) || isOtherApp(shown, own)) return null;
      if (!shown.fullText && (!own.fullText || (await keyboardInputService.hasInputText()))) {
        // Nothing to prove the place with: an empty field, or a host that never tells its text.
        await exchange(change);
        return text;
      }
      const distance = distanceToEnd(change.own, shown);
      // When nobody has come in between, it would end as before.
      if (distance === null || (last && isSameState(last, shown))) return null;
      last = shown;
      trail.restart();
      const hold = findHold(
        change.own.textBeforeCursor + change.own.selectedText,
        change.own.textAfterCursor,
      );
      if (await holdPlace(change.own, hold, distance, trail)) {
        await exchange(change, hold);
        return await readHeldText(change, trail);
      }
      if (trail.isLeft) return null;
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

/** A few characters that keep a place, and what stands between them and the place. */
interface Hold {
  text: string;
  presses: number;
  behind: string;
}

/** One within a word. Another takes the blanks along that would be the field's first or last. */
function findHold(before: string, after: string): Hold {
  const characters = [...splitGraphemes(before)];
  const isBlank = (from: number, to?: number) => !characters.slice(from, to).join("").trim();
  let start = findWithinWord(characters);
  let end = start + 1;
  if (start < 0 || characters.length - end > NEIGHBOUR) {
    start = Math.max(
      0,
      characters.findLastIndex((each) => each.trim()),
    );
    end = start + 1;
    if (isBlank(0, start)) while (end < characters.length && isBlank(end, end + 1)) end++;
    if (isBlank(end) && !after.trim()) while (start > 0 && isBlank(start - 1, start)) start--;
  }
  return {
    text: characters.slice(start, end).join(""),
    presses: end - start,
    behind: characters.slice(end).join(""),
  };
}

const findWithinWord = (characters: readonly string[]) =>
  characters.findLastIndex((each, index) => each.trim() && characters[index - 1]?.trim());

/** Makes the hold composing text, if all of the own text stands where it should. */
async function holdPlace(
  own: ContextSnapshot,
  hold: Hold,
  distance: number,
  trail: HostTrail,
): Promise<boolean> {
  const { textChanges } = trail;
  // All at once, so that nobody comes in between. What was being composed stays as it is.
  await Promise.all([
    keyboardInputService.unmarkText(),
    keyboardInputService.adjustTextPosition(distance - hold.behind.length),
    keyboardInputService.deleteBackward(hold.presses),
    keyboardInputService.setMarkedText(hold.text, hold.text.length, 0),
  ]);
  const text = own.textBeforeCursor + own.selectedText;
  let position = text.length - hold.behind.length;
  const isAt = (before: string) => (state: ContextSnapshot) =>
    isBetween(before, own.textAfterCursor, state, text.slice(position));
  const [isWhole, isOpen] = [position, position - hold.text.length].map((end) =>
    isAt(text.slice(0, end)),
  ) as [ReturnType<typeof isAt>, ReturnType<typeof isAt>];
  // Whatever it was that had to go elsewhere, it is given back as soon as it is known.
  const findHere = async (isHere: typeof isOpen) => {
    const found = await trail.find(
      (each) => isHere(each) || trail.findTaken(hold.presses) !== null,
    );
    return found && isHere(found) ? found : null;
  };
  const open = (await findHere(isWhole)) && (await findHere(isOpen));
  const isHere = open && open.textAfterCursor.length >= hold.behind.length;
  const held = isHere ? await trail.find(isWhole) : null;

  // The host may show less than the whole text: back through it to what stands before.
  const start = Math.max(0, own.textBeforeCursor.length - NEIGHBOUR);
  let state = held;
  while (state?.textBeforeCursor && position - state.textBeforeCursor.length > start) {
    position -= state.textBeforeCursor.length;
    await keyboardInputService.adjustTextPosition(-state.textBeforeCursor.length);
    state = await trail.find(isAt(text.slice(0, position)));
  }
  // The same words elsewhere: the own text stands at the field's very beginning.
  if (!own.textBeforeCursor && state && state.textBeforeCursor.length > position) state = null;

  const isUntouched = trail.textChanges === textChanges + 2;
  if (trail.isLeft || (state && isUntouched)) return !trail.isLeft;
  // A change by somebody else has made the composing text ordinary text already.
  if (held) await keyboardInputService.unmarkText();
  else if (isUntouched) await keyboardInputService.insertText(trail.findTaken(hold.presses) ?? "");
  await keyboardInputService.adjustTextPosition(text.length - position - distance);
  return false;
}

/** The caret stands behind the own text, unless a character is held there. */
async function exchange({ own, text, right }: Change, hold?: Hold): Promise<void> {
  const options = { savedSnapshot: own };
  await Promise.all([
    hold && keyboardInputService.insertText(hold.text),
    hold && keyboardInputService.adjustTextPosition(hold.behind.length),
    own.selectedText && textModifierService.deleteText(own.selectedText, options),
    text && textModifierService.insertText(text, options),
    right && keyboardInputService.adjustTextPosition(-right.length),
  ]);
}

/** What the field holds of the new text, without what was written anew beside it. */
async function readHeldText({ own, text, left, right }: Change, trail: HostTrail): Promise<string> {
  const isWhole = await trail.find((state) => isHeld(text, own, state));
  const last = trail.states.at(right ? -2 : -1);
  const held = (!isWhole && last && findHeldText(text, own, last)) || text;
  return held.slice(left.length, held.length - right.length);
}

const isSameState = (a: ContextSnapshot, b: ContextSnapshot) =>
  a.textBeforeCursor === b.textBeforeCursor &&
  a.selectedText === b.selectedText &&
  a.textAfterCursor === b.textAfterCursor;
