import { splitGraphemes } from "unicode-segmenter/grapheme";
import { isPasswordField } from "../../services/voice/keyboardInputContext";
import { type ContextSnapshot, isDifferentApp, readSnapshot } from "./contextSnapshot";
import { findInsertedText, getDistanceToTextEnd, isTextInserted, mayBeTruncated } from "./findText";
import { HostEventLog } from "./HostEventLog";
import { keyboardInputService } from "./keyboardInputService";
import { MAX_HOST_DELAY_MS } from "./PendingChanges";
import { type Anchor, findLastIndexInsideWord, placeAnchor } from "./placeAnchor";
import { findJoinedPrefix, textModifierService } from "./textModifierService";

const MAX_ATTEMPTS = 3;

export interface ReplacementResult {
  /** What the field contains of the new text, which it may truncate or change. Null if unknown. */
  insertedText: string | null;
}

/**
 * Replaces a text that the keyboard has inserted earlier. `target` is the field with that text
 * selected. Returns null, with the field unchanged, if the text can't be located for certain.
 *
 * The host app reports the caret's position late, and the user may have tapped elsewhere since. So
 * a character of the text first becomes composing text, the "anchor", whose position the host app
 * itself tracks. Committing the anchor moves the caret there, wherever it has been.
 */
export async function replaceTrackedText(
  target: ContextSnapshot,
  newText: string,
): Promise<ReplacementResult | null> {
  const plan = planReplacement(target, newText);
  const eventLog = new HostEventLog();
  try {
    let previousState: ContextSnapshot | null = null;
    for (let attempt = 0; attempt < MAX_ATTEMPTS; attempt++) {
      await keyboardInputService.waitForHost(MAX_HOST_DELAY_MS);
      const current = await readSnapshot();
      const isOtherField = isPasswordField(current) || isDifferentApp(current, target);
      if (eventLog.hasLostFocus || isOtherField) return null;
      if (!current.fullText && (await canReplaceWithoutReport(target))) {
        await replaceTarget(plan);
        return { insertedText: newText };
      }

      const distanceToEnd = getDistanceToTextEnd(plan.target, current);
      if (distanceToEnd === null) return null;
      // Another attempt makes sense only if the user has changed something in the meantime.
      if (previousState && isSameState(previousState, current)) return null;
      previousState = current;
      const anchor = await placeAnchor(plan.target, distanceToEnd, eventLog);
      if (anchor) {
        await replaceTarget(plan, anchor);
        return { insertedText: await readInsertedText(plan, eventLog) };
      }
      if (eventLog.hasLostFocus || eventLog.hasForeignChange) return null;
    }
    return null;
  } finally {
    eventLog.unsubscribe();
  }
}

/**
 * The text to delete, which is selected in `target`, and the text to insert. Both include `prefix`
 * and `suffix`.
 */
interface ReplacementPlan {
  target: ContextSnapshot;
  newText: string;
  /** Text of the field next to the target that has to be deleted and inserted again. */
  prefix: string;
  suffix: string;
}

/**
 * Extends the target by adjacent text that would change or get lost with it:
 * - the character before the target, if it combines with the first one: backspace deletes both
 * - whitespace that would become the field's first or last text: some fields trim that
 * - at the start of a field, the first visible character after the target, if nothing else can be
 *   the anchor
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
    remainingBefore.trim() !== "" && findLastIndexInsideWord(characters) >= 0;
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
 * Returns the leading whitespace of `textAfter`. If there is no visible text before it, also the
 * first visible character and the whitespace after that.
 */
function getSuffixToRewrite(textBefore: string, textAfter: string): string {
  const whitespace = textAfter.slice(0, textAfter.length - textAfter.trimStart().length);
  if (textBefore.trim() || whitespace === textAfter) return whitespace;
  const [firstCharacter = ""] = splitGraphemes(textAfter.slice(whitespace.length));
  const start = whitespace + firstCharacter;
  return start + getSuffixToRewrite(firstCharacter, textAfter.slice(start.length));
}

/** Without an anchor, the caret has to be at the end of the target. */
async function replaceTarget(
  { target, newText, suffix }: ReplacementPlan,
  anchor?: Anchor,
): Promise<void> {
  const options = { savedSnapshot: target };
  // The calls start together, so that no other change comes between them.
  await Promise.all([
    // Commits the anchor, which also moves the caret right after it.
    anchor && keyboardInputService.insertText(anchor.text),
    anchor && keyboardInputService.adjustTextPosition(anchor.textAfter.length),
    target.selectedText && textModifierService.deleteText(target.selectedText, options),
    newText && textModifierService.insertText(newText, options),
  ]);
  // Only after the other calls, because for some host apps the text is inserted line by line.
  if (suffix) await keyboardInputService.adjustTextPosition(-suffix.length);
}

/** What the field contains of the new text, without prefix and suffix; null if that is unknown. */
async function readInsertedText(
  { target, newText, prefix, suffix }: ReplacementPlan,
  eventLog: HostEventLog,
): Promise<string | null> {
  const completeState = await eventLog.waitForState((state) =>
    isTextInserted(newText, target, state),
  );
  if (completeState && mayBeTruncated(newText, target, completeState)) return null;
  // With a suffix, the last report is only about the caret, which has moved back.
  const stateAfterInsertion = eventLog.checkedStates.at(suffix ? -2 : -1);
  const insertedText =
    completeState || !stateAfterInsertion
      ? newText
      : findInsertedText(newText, target, stateAfterInsertion);
  return insertedText?.slice(prefix.length, insertedText.length - suffix.length) ?? null;
}

/**
 * Whether the target can be replaced without verifying it, because the host app reports no text.
 * That is normal in an empty field and in apps that never report their text. Then `target` has no
 * text around the selection, which is empty or still in the field.
 */
async function canReplaceWithoutReport(target: ContextSnapshot): Promise<boolean> {
  if (target.textBeforeCursor || target.textAfterCursor) return false;
  return !target.selectedText || keyboardInputService.hasInputText();
}

const isSameState = (a: ContextSnapshot, b: ContextSnapshot) =>
  a.textBeforeCursor === b.textBeforeCursor &&
  a.selectedText === b.selectedText &&
  a.textAfterCursor === b.textAfterCursor;
