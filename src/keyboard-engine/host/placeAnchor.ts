import { splitGraphemes } from "unicode-segmenter/grapheme";
import { type ContextSnapshot, moveAfterCharacter } from "./contextSnapshot";
import { endAlike, isBetween, mayContinue } from "./findText";
import type { HostEventLog } from "./HostEventLog";
import { keyboardInputService } from "./keyboardInputService";

/** A character that keeps a place, and what stands between the two. */
export interface Anchor {
  text: string;
  /** Of backspace, to take it out. More than one when blanks go with it. */
  backspaceCount: number;
  textAfter: string;
}

/** A window of the host still shows both, however short it is. */
const FARTHEST = 5;
/** So many units before a text tell it from the same words elsewhere. */
const COMPANY = 40;

/**
 * Makes a character at the end of the own text composing text, if all of that
 * text stands where it should. Else nothing has changed, and null comes back.
 */
export async function placeAnchor(
  own: ContextSnapshot,
  distance: number,
  trail: HostEventLog,
): Promise<Anchor | null> {
  const hold = chooseAnchor(own.textBeforeCursor + own.selectedText, own.textAfterCursor);
  // What was being composed stays as it is.
  await keyboardInputService.unmarkText();
  if (distance !== 0 && !(await goToEnd(own, distance, trail))) return null;
  trail.restart();
  // All at once, so that nobody comes in between.
  await Promise.all([
    keyboardInputService.adjustTextPosition(-hold.textAfter.length),
    keyboardInputService.deleteBackward(hold.backspaceCount),
    keyboardInputService.setMarkedText(hold.text, hold.text.length, 0),
  ]);
  const held = await waitForAnchor(own, hold, trail);
  const back = held ? await readBack(own, hold, held, trail) : { steps: 0, isWhole: false };
  if (trail.isLeft) return null;

  // A change by anyone else makes the composing text ordinary text.
  const isHeld = trail.textChanges === 2;
  trail.hasForeignChange = !isHeld;
  if (isHeld && back.isWhole) return hold;
  if (held || isHeld) {
    // When the host does not tell what was taken, it was most likely what stands there again.
    const taken = held ? null : findTaken(hold.backspaceCount, trail.states);
    await (taken === null ? keyboardInputService.unmarkText() : giveBack(taken));
  }
  await keyboardInputService.adjustTextPosition(hold.textAfter.length + back.steps - distance);
  return null;
}

/** In a text that repeats itself the way is a guess: nothing is touched before the place has been seen. */
async function goToEnd(
  own: ContextSnapshot,
  distance: number,
  trail: HostEventLog,
): Promise<boolean> {
  const text = own.textBeforeCursor + own.selectedText;
  trail.restart();
  await keyboardInputService.adjustTextPosition(distance);
  const isThere = await trail.waitFor((state) => isBetween(text, own.textAfterCursor, state));
  // Whoever has gone to another field meanwhile must find that one untouched.
  if (trail.isLeft) return false;
  if (!isThere) await keyboardInputService.adjustTextPosition(-distance);
  return isThere !== null;
}

/** In place of the composing text. A full field may have none: then a selection would go instead. */
const giveBack = (taken: string) =>
  Promise.all([keyboardInputService.adjustTextPosition(0), keyboardInputService.insertText(taken)]);

/** The one within a word that comes last. Any other takes the blanks along that would be the field's first or last. */
function chooseAnchor(before: string, after: string): Anchor {
  const characters = [...splitGraphemes(before)];
  const isBlank = (from: number, to?: number) => !characters.slice(from, to).join("").trim();
  let start = findWithinWord(characters);
  let end = start + 1;
  if (start < 0 || characters.length - end > FARTHEST) {
    const last = characters.findLastIndex((each) => each.trim());
    start = Math.max(0, last);
    end = start + 1;
    if (isBlank(0, start)) while (end < characters.length && isBlank(end, end + 1)) end++;
    if (isBlank(end) && !after.trim()) while (start > 0 && isBlank(start - 1, start)) start--;
  }
  return {
    text: characters.slice(start, end).join(""),
    backspaceCount: end - start,
    textAfter: characters.slice(end).join(""),
  };
}

/** Fields that trim their text leave it alone when such a character goes. */
export const findWithinWord = (characters: readonly string[]) =>
  characters.findLastIndex((each, index) => each.trim() && characters[index - 1]?.trim());

/**
 * The state of the field in which the hold stands at its place again. Null as
 * soon as it turns out that something else was taken out, somewhere else.
 */
async function waitForAnchor(
  own: ContextSnapshot,
  { text, backspaceCount, textAfter }: Anchor,
  trail: HostEventLog,
): Promise<ContextSnapshot | null> {
  const all = own.textBeforeCursor + own.selectedText;
  const whole = all.slice(0, all.length - textAfter.length);
  const open = whole.slice(0, whole.length - text.length);
  const isAt = (before: string, state: ContextSnapshot) =>
    isBetween(before, own.textAfterCursor, state, textAfter);
  const isElsewhere = () => findTaken(backspaceCount, trail.states) !== null;
  let state: ContextSnapshot | null = null;
  for (const before of [whole, open, whole]) {
    state = await trail.waitFor((each) => isAt(before, each) || isElsewhere());
    if (!state) break;
    if (!isAt(before, state)) return null;
  }
  // Some hosts tell several changes at once: then only the last state is to be seen.
  const last = state ?? (isElsewhere() ? null : trail.states.at(-1));
  return last && isAt(whole, last) && last.textAfterCursor.length >= textAfter.length ? last : null;
}

/** The host may show less than the whole text: back through it to what stands before. */
async function readBack(
  own: ContextSnapshot,
  { textAfter }: Anchor,
  held: ContextSnapshot,
  trail: HostEventLog,
): Promise<{ steps: number; isWhole: boolean }> {
  const text = own.textBeforeCursor + own.selectedText;
  const place = text.length - textAfter.length;
  const start = Math.max(0, own.textBeforeCursor.length - COMPANY);
  let position = place;
  let state: ContextSnapshot | null = held;
  while (state?.textBeforeCursor && position - state.textBeforeCursor.length > start) {
    position -= state.textBeforeCursor.length;
    await keyboardInputService.adjustTextPosition(-state.textBeforeCursor.length);
    const [before, after] = [text.slice(0, position), text.slice(position)];
    state = await trail.waitFor((each) => isBetween(before, own.textAfterCursor, each, after));
  }
  // With more before it than there was, the same words stand elsewhere.
  const isStart = own.textBeforeCursor !== "" || state?.textBeforeCursor.length === position;
  return { steps: place - position, isWhole: state !== null && isStart };
}

/** What so many presses of backspace have taken; null as long as the host has told of none. */
function findTaken(presses: number, states: readonly ContextSnapshot[]): string | null {
  for (const [index, state] of states.entries()) {
    const next = states[index + 1];
    const { textBeforeCursor, selectedText, textAfterCursor } = moveAfterCharacter(state);
    if (selectedText || !next || next.selectedText) continue;
    // A caret that has only moved there shows more behind it than before, if all of it was shown.
    const isMore = next.textAfterCursor.length > state.textAfterCursor.length;
    if (isMore && !mayContinue(state.textAfterCursor, state)) continue;
    const taken = [...splitGraphemes(textBeforeCursor)].slice(-presses).join("");
    const left = textBeforeCursor.slice(0, textBeforeCursor.length - taken.length);
    const isLeft = (before: string, after: string) =>
      endAlike(before, next.textBeforeCursor) &&
      (after ? next.textAfterCursor.startsWith(after) : next.textAfterCursor === "");
    if (isLeft(left, textAfterCursor)) return taken;
    // A field may have taken blanks away as well that came to be its last or its first.
    const open = left.trimEnd();
    const after = textAfterCursor.trimStart();
    if (!after && isLeft(open, "")) return textBeforeCursor.slice(open.length);
    if (after && !left && !isMore && isLeft("", after))
      return taken + textAfterCursor.slice(0, -after.length);
  }
  return null;
}
