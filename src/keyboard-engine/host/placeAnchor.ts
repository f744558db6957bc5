import { splitGraphemes } from "unicode-segmenter/grapheme";
import { type ContextSnapshot, withCaretOutsideSurrogatePair } from "./contextSnapshot";
import { haveSameEnd, isCaretBetween, mayHaveMoreText } from "./findText";
import type { HostEventLog } from "./HostEventLog";
import { keyboardInputService } from "./keyboardInputService";

/**
 * A character near the end of the target that is temporarily composing text, so that the host app
 * tracks its position.
 */
export interface Anchor {
  text: string;
  /** Number of backspaces that delete the anchor. More than 1 if it includes whitespace. */
  backspaceCount: number;
  /** The text from the anchor to the end of the target. */
  textAfter: string;
}

/**
 * Maximum distance from the end of the target, in characters. Every host app reports at least this
 * much text around the caret.
 */
const MAX_ANCHOR_DISTANCE = 5;
/**
 * This many characters before the target are compared, too, to distinguish the target from the same
 * words in another place.
 */
const VERIFIED_PREFIX_LENGTH = 40;
/** The host app announces two changes for an anchor: the deletion, and the composing text. */
const ANCHOR_CHANGE_COUNT = 2;

/**
 * Turns a character near the end of the target into composing text, and verifies that the target
 * and the text before it are as expected. If not, undoes its changes and returns null. The target
 * is the text that is selected in `target`; `distanceToEnd` is how far the caret is from its end.
 */
export async function placeAnchor(
  target: ContextSnapshot,
  distanceToEnd: number,
  eventLog: HostEventLog,
): Promise<Anchor | null> {
  const textUpToEnd = target.textBeforeCursor + target.selectedText;
  const anchor = chooseAnchor(textUpToEnd, target.textAfterCursor);
  // If the user is composing a word, it becomes ordinary text.
  await keyboardInputService.unmarkText();
  if (distanceToEnd !== 0 && !(await moveToTargetEnd(target, distanceToEnd, eventLog))) return null;
  eventLog.clear();
  await composeAnchor(anchor);
  const anchoredState = await waitForAnchor(target, anchor, eventLog);
  const { movedBack, isTargetIntact } = anchoredState
    ? await verifyTarget(target, anchor, anchoredState, eventLog)
    : { movedBack: 0, isTargetIntact: false };
  if (eventLog.hasLostFocus) return null;

  // Any other change has turned the anchor into ordinary text.
  const isAnchorIntact = eventLog.announcedChangeCount === ANCHOR_CHANGE_COUNT;
  eventLog.hasForeignChange = !isAnchorIntact;
  if (isAnchorIntact && isTargetIntact) return anchor;
  if (anchoredState) await keyboardInputService.unmarkText();
  else if (isAnchorIntact) await undoMisplacedAnchor(anchor, eventLog);
  // Moves the caret back to where it was.
  await keyboardInputService.adjustTextPosition(
    anchor.textAfter.length + movedBack - distanceToEnd,
  );
  return null;
}

/**
 * Moves the caret to the end of the target. If the host app doesn't report it there, moves it back
 * and returns false.
 */
async function moveToTargetEnd(
  target: ContextSnapshot,
  distanceToEnd: number,
  eventLog: HostEventLog,
): Promise<boolean> {
  const textUpToEnd = target.textBeforeCursor + target.selectedText;
  eventLog.clear();
  await keyboardInputService.adjustTextPosition(distanceToEnd);
  const stateAtEnd = await eventLog.waitForState((state) =>
    isCaretBetween(textUpToEnd, target.textAfterCursor, state),
  );
  // The caret may be in another field now, and must not be moved there.
  if (eventLog.hasLostFocus) return false;
  if (!stateAtEnd) await keyboardInputService.adjustTextPosition(-distanceToEnd);
  return stateAtEnd !== null;
}

/**
 * Needs the caret at the end of the target. The calls start together, so that no other change comes
 * between them.
 */
const composeAnchor = ({ text, backspaceCount, textAfter }: Anchor) =>
  Promise.all([
    keyboardInputService.adjustTextPosition(-textAfter.length),
    keyboardInputService.deleteBackward(backspaceCount),
    keyboardInputService.setMarkedText(text, text.length, 0),
  ]);

/**
 * Undoes `composeAnchor` if the caret was in another place, where the backspaces have deleted text.
 */
async function undoMisplacedAnchor(
  { backspaceCount }: Anchor,
  eventLog: HostEventLog,
): Promise<void> {
  const deletedText = findDeletedText(backspaceCount, eventLog.checkedStates);
  if (deletedText === null) {
    // If the host app hasn't reported the deletion, the anchor most likely equals the deleted text.
    await keyboardInputService.unmarkText();
    return;
  }
  await Promise.all([
    // Removes the selection. In a full field, there may be no composing text, and the insertion
    // would replace the selection instead.
    keyboardInputService.adjustTextPosition(0),
    keyboardInputService.insertText(deletedText),
  ]);
}

/**
 * Chooses the last character inside a word, if it is near enough to the end. While that character
 * is deleted, a field that trims its text has nothing more to trim.
 */
function chooseAnchor(textUpToEnd: string, textAfterTarget: string): Anchor {
  const characters = [...splitGraphemes(textUpToEnd)];
  const index = findLastIndexInsideWord(characters);
  const isNearEnd = index >= 0 && characters.length - (index + 1) <= MAX_ANCHOR_DISTANCE;
  const [start, end] = isNearEnd
    ? [index, index + 1]
    : findLastVisibleRange(characters, textAfterTarget);
  return {
    text: characters.slice(start, end).join(""),
    backspaceCount: end - start,
    textAfter: characters.slice(end).join(""),
  };
}

/** Index of the last visible character that directly follows another one; -1 if there is none. */
export const findLastIndexInsideWord = (characters: readonly string[]) =>
  characters.findLastIndex((character, index) => character.trim() && characters[index - 1]?.trim());

/**
 * Range of the last visible character. It includes the adjacent whitespace that a field might trim
 * while that character is deleted.
 */
function findLastVisibleRange(
  characters: readonly string[],
  textAfterTarget: string,
): [start: number, end: number] {
  const isWhitespace = (from: number, to?: number) => !characters.slice(from, to).join("").trim();
  let start = Math.max(
    0,
    characters.findLastIndex((character) => character.trim()),
  );
  let end = start + 1;
  const isFirstInField = isWhitespace(0, start);
  if (isFirstInField) while (end < characters.length && isWhitespace(end, end + 1)) end++;
  const isLastInField = isWhitespace(end) && !textAfterTarget.trim();
  if (isLastInField) while (start > 0 && isWhitespace(start - 1, start)) start--;
  return [start, end];
}

/**
 * Resolves to the state in which the anchor is composing text, or to null if the host app reports
 * something else, such as a deletion in another place.
 */
async function waitForAnchor(
  target: ContextSnapshot,
  { text, backspaceCount, textAfter }: Anchor,
  eventLog: HostEventLog,
): Promise<ContextSnapshot | null> {
  const textUpToEnd = target.textBeforeCursor + target.selectedText;
  const textUpToAnchor = textUpToEnd.slice(0, textUpToEnd.length - textAfter.length);
  const textBeforeAnchor = textUpToAnchor.slice(0, textUpToAnchor.length - text.length);
  const isCaretAfter = (textBefore: string, state: ContextSnapshot) =>
    isCaretBetween(textBefore, target.textAfterCursor, state, textAfter);
  const hasReportedDeletion = () =>
    findDeletedText(backspaceCount, eventLog.checkedStates) !== null;

  let state: ContextSnapshot | null = null;
  // Expected reports: the caret has moved, the character is deleted, the anchor is in its place.
  for (const expectedTextBefore of [textUpToAnchor, textBeforeAnchor, textUpToAnchor]) {
    state = await eventLog.waitForState(
      (candidate) => isCaretAfter(expectedTextBefore, candidate) || hasReportedDeletion(),
    );
    if (!state) break;
    if (!isCaretAfter(expectedTextBefore, state)) return null;
  }
  // Some host apps combine the three changes in one report.
  const lastState = state ?? (hasReportedDeletion() ? null : eventLog.checkedStates.at(-1));
  if (!lastState || !isCaretAfter(textUpToAnchor, lastState)) return null;
  return lastState.textAfterCursor.length >= textAfter.length ? lastState : null;
}

/**
 * Compares the whole target and the text before it with the field. The host app may report only a
 * part of that text, so the caret moves back through it step by step. `movedBack` is how far it is
 * from the anchor at the end.
 */
async function verifyTarget(
  target: ContextSnapshot,
  { textAfter }: Anchor,
  anchoredState: ContextSnapshot,
  eventLog: HostEventLog,
): Promise<{ movedBack: number; isTargetIntact: boolean }> {
  const textUpToEnd = target.textBeforeCursor + target.selectedText;
  const anchorEnd = textUpToEnd.length - textAfter.length;
  const verifiedStart = Math.max(0, target.textBeforeCursor.length - VERIFIED_PREFIX_LENGTH);
  let position = anchorEnd;
  let state: ContextSnapshot | null = anchoredState;
  while (state?.textBeforeCursor && position - state.textBeforeCursor.length > verifiedStart) {
    position -= state.textBeforeCursor.length;
    await keyboardInputService.adjustTextPosition(-state.textBeforeCursor.length);
    const textBefore = textUpToEnd.slice(0, position);
    const trackedTextAfter = textUpToEnd.slice(position);
    state = await eventLog.waitForState((candidate) =>
      isCaretBetween(textBefore, target.textAfterCursor, candidate, trackedTextAfter),
    );
  }
  // If nothing was before the target, but the field has text there now, this is the same text in
  // another place.
  const hasMatchingStart =
    target.textBeforeCursor !== "" || state?.textBeforeCursor.length === position;
  return { movedBack: anchorEnd - position, isTargetIntact: state !== null && hasMatchingStart };
}

/** The text that the backspaces have deleted; null until the host app has reported a deletion. */
function findDeletedText(
  backspaceCount: number,
  states: readonly ContextSnapshot[],
): string | null {
  for (const [index, state] of states.entries()) {
    const nextState = states[index + 1];
    const deletedText = nextState ? getDeletedText(backspaceCount, state, nextState) : null;
    if (deletedText !== null) return deletedText;
  }
  return null;
}

/** The text that was deleted between two states; null if they differ by something else. */
function getDeletedText(
  backspaceCount: number,
  state: ContextSnapshot,
  nextState: ContextSnapshot,
): string | null {
  const { textBeforeCursor, selectedText, textAfterCursor } = withCaretOutsideSurrogatePair(state);
  if (selectedText || nextState.selectedText) return null;
  // If all text after the caret was reported, more of it means that the caret has only moved back.
  const hasMoreTextAfter = nextState.textAfterCursor.length > state.textAfterCursor.length;
  if (hasMoreTextAfter && !mayHaveMoreText(state.textAfterCursor, state)) return null;

  const deletedText = [...splitGraphemes(textBeforeCursor)].slice(-backspaceCount).join("");
  const remainingText = textBeforeCursor.slice(0, textBeforeCursor.length - deletedText.length);
  const isNextState = (expectedBefore: string, expectedAfter: string) =>
    haveSameEnd(expectedBefore, nextState.textBeforeCursor) &&
    (expectedAfter
      ? nextState.textAfterCursor.startsWith(expectedAfter)
      : nextState.textAfterCursor === "");
  if (isNextState(remainingText, textAfterCursor)) return deletedText;

  // The deletion may have left whitespace at the start or end of the text. Some fields trim that.
  const trimmedBefore = remainingText.trimEnd();
  const trimmedAfter = textAfterCursor.trimStart();
  if (!trimmedAfter && isNextState(trimmedBefore, "")) {
    return textBeforeCursor.slice(trimmedBefore.length);
  }
  if (trimmedAfter && !remainingText && !hasMoreTextAfter && isNextState("", trimmedAfter)) {
    return deletedText + textAfterCursor.slice(0, -trimmedAfter.length);
  }
  return null;
}
