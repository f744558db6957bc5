import { splitGraphemes } from "unicode-segmenter/grapheme";
import { type ContextSnapshot, withCaretOutsideSurrogatePair } from "./contextSnapshot";
import { haveSameEnd, isCaretBetween, mayHaveUnreportedText } from "./findText";
import type { HostEventLog } from "./HostEventLog";
import { keyboardInputService } from "./keyboardInputService";

/**
 * A character near the end of the target (the text to replace). It temporarily becomes composing
 * text, because the host app tracks the position of composing text.
 */
export interface TextAnchor {
  text: string;
  /** Number of backspaces that delete the anchor. More than 1 if it includes whitespace. */
  backspaceCount: number;
  /** The text between the anchor and the end of the target. */
  textAfter: string;
}

/**
 * Maximum distance between an anchor inside a word and the end of the target, in characters. Host
 * apps that report their text report at least this much around the caret. If there is no such
 * anchor, the last visible character is used at any distance.
 */
const MAX_ANCHOR_DISTANCE = 5;
/**
 * Number of characters before the target that must match, too. They distinguish the target from the
 * same words elsewhere in the field.
 */
const VERIFIED_PREFIX_LENGTH = 40;
/**
 * Number of "onTextWillChange" events when an anchor is placed: one for deleting the character, and
 * one for inserting it again as composing text.
 */
const ANCHOR_CHANGE_COUNT = 2;

/**
 * Turns a character near the end of the target into composing text, then verifies the target and
 * the text before it. If they don't match, undoes its changes and returns null. Also returns null
 * if the field loses the focus or its text changes in the meantime. The target is the selected text
 * in `target`. `distanceToEnd` is the distance from the caret to the end of that text.
 */
export async function placeTextAnchor(
  target: ContextSnapshot,
  distanceToEnd: number,
  eventLog: HostEventLog,
): Promise<TextAnchor | null> {
  const textUpToEnd = target.textBeforeCursor + target.selectedText;
  const anchor = chooseAnchor(textUpToEnd, target.textAfterCursor);
  // Commit the word that the user may be composing.
  await keyboardInputService.unmarkText();
  if (distanceToEnd !== 0 && !(await moveCaretToTargetEnd(target, distanceToEnd, eventLog)))
    return null;
  eventLog.clear();
  await convertAnchorToComposingText(anchor);
  const anchoredState = await waitForAnchor(target, anchor, eventLog);
  const { movedBack, isTargetIntact } = anchoredState
    ? await verifyTargetText(target, anchor, anchoredState, eventLog)
    : { movedBack: 0, isTargetIntact: false };
  if (eventLog.hasLostFocus) return null;

  // If more changes were announced, the user or the host app has changed the text, which also
  // commits the anchor.
  const isAnchorIntact = eventLog.announcedChangeCount === ANCHOR_CHANGE_COUNT;
  eventLog.hasExternalChange = !isAnchorIntact;
  if (isAnchorIntact && isTargetIntact) return anchor;
  if (anchoredState) await keyboardInputService.unmarkText();
  else if (isAnchorIntact) await undoMisplacedAnchor(anchor, eventLog);
  // Move the caret back to its original position.
  await keyboardInputService.adjustTextPosition(
    anchor.textAfter.length + movedBack - distanceToEnd,
  );
  return null;
}

/**
 * Moves the caret to the end of the target. If the host app doesn't confirm that position, moves
 * the caret back and returns false.
 */
async function moveCaretToTargetEnd(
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
  // Don't move the caret back, because another field may have the focus now.
  if (eventLog.hasLostFocus) return false;
  if (!stateAtEnd) await keyboardInputService.adjustTextPosition(-distanceToEnd);
  return stateAtEnd !== null;
}

/**
 * Replaces the anchor's character with composing text. The caret must be at the end of the target.
 * The calls start together, so that no other change can happen between them.
 */
const convertAnchorToComposingText = ({ text, backspaceCount, textAfter }: TextAnchor) =>
  Promise.all([
    keyboardInputService.adjustTextPosition(-textAfter.length),
    keyboardInputService.deleteBackward(backspaceCount),
    keyboardInputService.setMarkedText(text, text.length, 0),
  ]);

/**
 * Undoes `convertAnchorToComposingText` if it has replaced the wrong characters, because the caret
 * wasn't at the end of the target.
 */
async function undoMisplacedAnchor(
  { backspaceCount }: TextAnchor,
  eventLog: HostEventLog,
): Promise<void> {
  const deletedText = findDeletedText(backspaceCount, eventLog.checkedStates);
  if (deletedText === null) {
    // The host app hasn't reported which text was deleted. Commit the anchor, because it most
    // likely equals that text.
    await keyboardInputService.unmarkText();
    return;
  }
  await Promise.all([
    // Clear the selection first. In a full field, there may be no composing text to replace, and
    // the insertion would replace the selection instead.
    keyboardInputService.adjustTextPosition(0),
    keyboardInputService.insertText(deletedText),
  ]);
}

/**
 * Chooses the last character inside a word if it is close enough to the end, otherwise the last
 * visible character. Deleting a character inside a word doesn't expose whitespace that the field
 * might trim.
 */
function chooseAnchor(textUpToEnd: string, textAfterTarget: string): TextAnchor {
  const characters = [...splitGraphemes(textUpToEnd)];
  const index = findLastIndexAfterVisibleCharacter(characters);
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

/**
 * Returns the index of the last visible character that directly follows another visible character,
 * or -1. `replaceTrackedText` uses this to predict whether the anchor will include whitespace.
 */
export const findLastIndexAfterVisibleCharacter = (characters: readonly string[]) =>
  characters.findLastIndex((character, index) => character.trim() && characters[index - 1]?.trim());

/**
 * Returns the range of the last visible character. Includes adjacent whitespace if the field might
 * trim it while that character is deleted.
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
 * Waits until the host app has reported the anchor as composing text, and resolves to that state.
 * Resolves to null if the host app reports something else, such as a deletion elsewhere.
 */
async function waitForAnchor(
  target: ContextSnapshot,
  { text, backspaceCount, textAfter }: TextAnchor,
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
  // Expect three reports: the caret has moved, the character was deleted, and the anchor was
  // inserted.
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
 * Checks whether the field still contains the whole target and some text before it. Host apps may
 * report only the text near the caret, so the caret moves back through the text step by step.
 * `movedBack` is the caret's distance from the anchor afterwards.
 */
async function verifyTargetText(
  target: ContextSnapshot,
  { textAfter }: TextAnchor,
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
  // If the target was at the start of the field, but there is text before it now, this is another
  // occurrence of the same words.
  const hasMatchingStart =
    target.textBeforeCursor !== "" || state?.textBeforeCursor.length === position;
  return { movedBack: anchorEnd - position, isTargetIntact: state !== null && hasMatchingStart };
}

/**
 * Returns the text that the backspaces have deleted, or null if the host app hasn't reported a
 * deletion.
 */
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

/**
 * Returns the text that was deleted between two states, or null if the states differ in any other
 * way.
 */
function getDeletedText(
  backspaceCount: number,
  state: ContextSnapshot,
  nextState: ContextSnapshot,
): string | null {
  const { textBeforeCursor, selectedText, textAfterCursor } = withCaretOutsideSurrogatePair(state);
  if (selectedText || nextState.selectedText) return null;
  // If the host app had already reported all text after the caret, additional text there means that
  // the caret has moved back and nothing was deleted.
  const hasMoreTextAfter = nextState.textAfterCursor.length > state.textAfterCursor.length;
  if (hasMoreTextAfter && !mayHaveUnreportedText(state.textAfterCursor, state)) return null;

  const deletedText = [...splitGraphemes(textBeforeCursor)].slice(-backspaceCount).join("");
  const remainingText = textBeforeCursor.slice(0, textBeforeCursor.length - deletedText.length);
  const isNextState = (expectedBefore: string, expectedAfter: string) =>
    haveSameEnd(expectedBefore, nextState.textBeforeCursor) &&
    (expectedAfter
      ? nextState.textAfterCursor.startsWith(expectedAfter)
      : nextState.textAfterCursor === "");
  if (isNextState(remainingText, textAfterCursor)) return deletedText;

  // Some fields also trim the whitespace that the deletion has left at the start or end of the
  // text.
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
