import { splitGraphemes } from "unicode-segmenter/grapheme";
import { isPasswordField } from "../../services/voice/keyboardInputContext";
import { type ContextSnapshot, isDifferentApp, readContextSnapshot } from "./contextSnapshot";
import {
  findInsertedText,
  getDistanceToTargetEnd,
  isTextInserted,
  mayBeTruncated,
} from "./findText";
import { HostEventLog } from "./HostEventLog";
import { keyboardInputService } from "./keyboardInputService";
import { MAX_HOST_DELAY_MS } from "./PendingChanges";
import {
  findLastIndexAfterVisibleCharacter,
  placeTextAnchor,
  type TextAnchor,
} from "./placeTextAnchor";
import { findJoinedPrefix, textModifierService } from "./textModifierService";

const MAX_REPLACEMENT_ATTEMPTS = 3;

export interface ReplacementResult {
  /**
   * The new text as the field contains it. Fields may truncate or change inserted text. Null if
   * unknown.
   */
  insertedText: string | null;
}

/**
 * Replaces dictated text, or text that the user had selected. `target` is a snapshot of the field
 * in which that text is selected. If the text can't be located with certainty, leaves the field
 * unchanged and returns null. In host apps that never report their text, replaces the text before
 * the caret without verifying it.
 *
 * The host app reports the caret's position late, and the user may have tapped elsewhere in the
 * meantime. So one character of the text, the "anchor", first becomes composing text, because the
 * host app tracks the position of composing text. Committing the anchor moves the caret back to it.
 */
export async function replaceTrackedText(
  target: ContextSnapshot,
  newText: string,
): Promise<ReplacementResult | null> {
  const plan = planReplacement(target, newText);
  const eventLog = new HostEventLog();
  try {
    let previousState: ContextSnapshot | null = null;
    for (let attempt = 0; attempt < MAX_REPLACEMENT_ATTEMPTS; attempt++) {
      await keyboardInputService.waitForHostReports(MAX_HOST_DELAY_MS);
      const current = await readContextSnapshot();
      const isOtherField = isPasswordField(current) || isDifferentApp(current, target);
      if (eventLog.hasLostFocus || isOtherField) return null;
      if (!current.fullText && (await canReplaceWithoutVerification(target))) {
        await replaceTargetText(plan);
        return { insertedText: newText };
      }

      const distanceToEnd = getDistanceToTargetEnd(plan.target, current);
      if (distanceToEnd === null) return null;
      // Try again only if the text or the caret's position has changed since the last attempt.
      if (previousState && haveSameTextAndSelection(previousState, current)) return null;
      previousState = current;
      const anchor = await placeTextAnchor(plan.target, distanceToEnd, eventLog);
      if (anchor) {
        await replaceTargetText(plan, anchor);
        return { insertedText: await readInsertedText(plan, eventLog) };
      }
      if (eventLog.hasLostFocus || eventLog.hasExternalChange) return null;
    }
    return null;
  } finally {
    eventLog.unsubscribe();
  }
}

/**
 * The text to delete (the selected text in `target`) and the text to insert. Both include `prefix`
 * and `suffix`.
 */
interface ReplacementPlan {
  target: ContextSnapshot;
  newText: string;
  /** Adjacent text in the field that has to be deleted and inserted again. */
  prefix: string;
  suffix: string;
}

/**
 * Extends the text to replace by adjacent characters that would otherwise be lost:
 * - the character before it, if one backspace deletes both, such as a letter and its accent
 * - whitespace that would temporarily be at the start or end of the field, because some fields trim
 *   it
 * - at the start of a field, the first visible character after it, if no other character can be the
 *   anchor
 *
 * Known limitation: if the new text is too long for the field, the field also cuts off these
 * characters after it, and the replacement can't be undone.
 */
function planReplacement(target: ContextSnapshot, newText: string): ReplacementPlan {
  const {
    textBeforeCursor: textBefore,
    selectedText: oldText,
    textAfterCursor: textAfter,
  } = target;
  const joinedPrefix = findJoinedPrefix(textBefore, oldText);
  const remainingBefore = textBefore.slice(0, textBefore.length - joinedPrefix.length);
  const trailingWhitespace = remainingBefore.slice(remainingBefore.trimEnd().length);
  const isLastInField = textAfter.trim() === "";
  const prefix = (isLastInField ? trailingWhitespace : "") + joinedPrefix;

  const characters = [...splitGraphemes(textBefore + oldText)];
  const hasAnchorInsideWord =
    remainingBefore.trim() !== "" && findLastIndexAfterVisibleCharacter(characters) >= 0;
  const suffix = hasAnchorInsideWord ? "" : getSuffixToRewrite(textBefore + oldText, textAfter);
  return {
    target: {
      ...target,
      textBeforeCursor: textBefore.slice(0, textBefore.length - prefix.length),
      selectedText: prefix + oldText + suffix,
      textAfterCursor: textAfter.slice(suffix.length),
    },
    newText: prefix + newText + suffix,
    prefix,
    suffix,
  };
}

/**
 * Returns the leading whitespace of `textAfter`. If `textBefore` contains no visible text, includes
 * the first visible character of `textAfter` and the whitespace after it.
 */
function getSuffixToRewrite(textBefore: string, textAfter: string): string {
  const whitespace = textAfter.slice(0, textAfter.length - textAfter.trimStart().length);
  if (textBefore.trim() || whitespace === textAfter) return whitespace;
  const [firstCharacter = ""] = splitGraphemes(textAfter.slice(whitespace.length));
  const start = whitespace + firstCharacter;
  return start + getSuffixToRewrite(firstCharacter, textAfter.slice(start.length));
}

/**
 * Deletes the target and inserts the new text. Without an anchor, the caret must already be at the
 * end of the target.
 */
async function replaceTargetText(
  { target, newText, suffix }: ReplacementPlan,
  anchor?: TextAnchor,
): Promise<void> {
  const options = { savedSnapshot: target };
  // Start all calls together, so that no other change can happen between them.
  await Promise.all([
    // Commit the anchor. This also moves the caret to the position directly after it.
    anchor && keyboardInputService.insertText(anchor.text),
    anchor && keyboardInputService.adjustTextPosition(anchor.textAfter.length),
    target.selectedText && textModifierService.deleteText(target.selectedText, options),
    newText && textModifierService.insertText(newText, options),
  ]);
  // Move the caret only when the other calls have finished, because some host apps need the text
  // line by line.
  if (suffix) await keyboardInputService.adjustTextPosition(-suffix.length);
}

/**
 * Returns the new text as the field contains it, without prefix and suffix. Null if this is
 * unclear.
 */
async function readInsertedText(
  { target, newText, prefix, suffix }: ReplacementPlan,
  eventLog: HostEventLog,
): Promise<string | null> {
  const completeState = await eventLog.waitForState((state) =>
    isTextInserted(newText, target, state),
  );
  if (completeState && mayBeTruncated(newText, target, completeState)) return null;
  // If there is a suffix, the last report is only about moving the caret back, so use the report
  // before it.
  const stateAfterInsertion = eventLog.checkedStates.at(suffix ? -2 : -1);
  const insertedText =
    completeState || !stateAfterInsertion
      ? newText
      : findInsertedText(newText, target, stateAfterInsertion);
  return insertedText?.slice(prefix.length, insertedText.length - suffix.length) ?? null;
}

/**
 * Returns whether the target can be replaced without verifying it, although the host app reports no
 * text. This is safe if the app has never reported any text around the target, and if there is
 * either nothing to delete or still text in the field.
 */
async function canReplaceWithoutVerification(target: ContextSnapshot): Promise<boolean> {
  if (target.textBeforeCursor || target.textAfterCursor) return false;
  return !target.selectedText || keyboardInputService.hasInputText();
}

const haveSameTextAndSelection = (a: ContextSnapshot, b: ContextSnapshot) =>
  a.textBeforeCursor === b.textBeforeCursor &&
  a.selectedText === b.selectedText &&
  a.textAfterCursor === b.textAfterCursor;
