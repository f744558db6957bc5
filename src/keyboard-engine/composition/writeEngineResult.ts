import { commonPrefixLength } from "../../foundation/text/commonPrefixLength";
import type { InputMethodBehaviors } from "../../input-methods/InputMethod";
import { keyboardInputService } from "../host/keyboardInputService";
import type { InputMethodEngineResult } from "./EngineSession";

/**
 * Brings an answer of the engine into the host's field. `previousPreedit` is the composition
 * that stands there, `committedText` the finished text with what follows it.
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

/** Turns the plain text before the caret into another one with the least editing. */
async function replaceTextBeforeCaret(currentText: string, nextText: string): Promise<void> {
  const commonLength = commonPrefixLength(currentText, nextText);
  const changes: Promise<void>[] = [];
  // Both at once: no picture may come in between.
  if (currentText.length > commonLength)
    changes.push(keyboardInputService.deleteBackward(currentText.length - commonLength));
  if (nextText.length > commonLength)
    changes.push(keyboardInputService.insertText(nextText.slice(commonLength)));
  await Promise.all(changes);
}
