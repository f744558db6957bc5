import { commonPrefixLength } from "../../foundation/text/commonPrefixLength";
import type { InputMethodBehaviors } from "../../input-methods/InputMethod";
import { keyboardInputService } from "../host/keyboardInputService";
import type { InputMethodEngineResult } from "./EngineSession";

/**
 * Brings an answer of the engine into the host's field. `shown` is the composition
 * that stands there, `commit` the finished text with what follows it.
 */
export async function writeResult(
  { showCompositionInline, useMarkedTextForComposition }: InputMethodBehaviors,
  shown: string,
  commit: string,
  { isComposing, consumed, composition }: InputMethodEngineResult,
): Promise<void> {
  const goesOn = isComposing && consumed;
  if (!showCompositionInline) {
    if (commit) await keyboardInputService.insertText(commit);
  } else if (useMarkedTextForComposition) {
    if (commit) await keyboardInputService.insertText(commit);
    const { preedit } = composition;
    if (goesOn) await keyboardInputService.setMarkedText(preedit, preedit.length, 0);
    else if (commit || isComposing) await keyboardInputService.unmarkText();
    else await keyboardInputService.setMarkedText("", 0, 0);
  } else {
    if (commit) await rewrite(shown, commit);
    if (goesOn) await rewrite(commit ? "" : shown, composition.preedit);
    else if (!commit && !isComposing) await rewrite(shown, "");
  }
}

/** Turns the plain text before the caret into another one with the least editing. */
async function rewrite(shown: string, next: string): Promise<void> {
  const same = commonPrefixLength(shown, next);
  const changes: Promise<void>[] = [];
  // Both at once: no picture may come in between.
  if (shown.length > same) changes.push(keyboardInputService.deleteBackward(shown.length - same));
  if (next.length > same) changes.push(keyboardInputService.insertText(next.slice(same)));
  await Promise.all(changes);
}
