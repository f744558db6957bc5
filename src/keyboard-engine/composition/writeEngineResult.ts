import { commonPrefixLength } from "../../foundation/text/commonPrefixLength";
import type { InputMethodBehaviors } from "../../input-methods/InputMethod";
import { keyboardInputService } from "../host/keyboardInputService";
import type { InputMethodEngineResult } from "./EngineSession";

/**
 * Writes a result of the engine into the host app's text field. `previousPreedit` is the preedit
 * that the field still contains. `committedText` is the text to commit, including the space after
 * it, if any.
 */
export async function writeEngineResult(
  { showCompositionInline, useMarkedTextForComposition }: InputMethodBehaviors,
  previousPreedit: string,
  committedText: string,
  { isComposing, consumed, composition }: InputMethodEngineResult,
): Promise<void> {
  const isStillComposing = isComposing && consumed;
  if (!showCompositionInline) {
    if (committedText) await keyboardInputService.insertText(committedText);
  } else if (useMarkedTextForComposition) {
    if (committedText) await keyboardInputService.insertText(committedText);
    const { preedit } = composition;
    if (isStillComposing) await keyboardInputService.setMarkedText(preedit, preedit.length, 0);
    else if (committedText || isComposing) await keyboardInputService.unmarkText();
    else await keyboardInputService.setMarkedText("", 0, 0);
  } else {
    if (committedText) await replaceTextBeforeCaret(previousPreedit, committedText);
    if (isStillComposing)
      await replaceTextBeforeCaret(committedText ? "" : previousPreedit, composition.preedit);
    else if (!committedText && !isComposing) await replaceTextBeforeCaret(previousPreedit, "");
  }
}

/**
 * Replaces `currentText`, which must be directly before the caret, with `nextText`. Doesn't touch
 * their common prefix.
 */
async function replaceTextBeforeCaret(currentText: string, nextText: string): Promise<void> {
  const commonLength = commonPrefixLength(currentText, nextText);
  const changes: Promise<void>[] = [];
  // Start both calls without waiting in between, so that the host app doesn't render a frame after
  // the first one.
  if (currentText.length > commonLength)
    changes.push(keyboardInputService.deleteBackward(currentText.length - commonLength));
  if (nextText.length > commonLength)
    changes.push(keyboardInputService.insertText(nextText.slice(commonLength)));
  await Promise.all(changes);
}
