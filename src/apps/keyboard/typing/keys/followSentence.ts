import type { KeyboardInputContext } from "../../../../foundation/native/stored/KeyboardInputContext";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import { mayHoldSentences } from "../../../../services/voice/keyboardInputContext";
import type { InputMethodInfoStore } from "../inputMethodInfo";

/** An end, what may close behind it, and what may open before the next word. */
const SENTENCE_BEGINS = /(?:^|[.!?…\n])["'”’»)\]]*\s*["'“„‘«([¿¡]*$/;

export const beginsSentence = (context: KeyboardInputContext): boolean =>
  mayHoldSentences(context) && SENTENCE_BEGINS.test(context.textBeforeCursor ?? "");

/**
 * While a page is in view, its first letter in each field is a capital where a sentence
 * begins. Whoever mends a text deletes or taps into it before they write that letter.
 */
export function followSentence(info: InputMethodInfoStore): () => void {
  let settle = info.getState().expectCapital();
  const look = (context: KeyboardInputContext | null) =>
    context && settle(() => beginsSentence(context));
  const ask = () => runBeside(keyboardInputService.getInputContext().then(look, () => {}));
  // The first picture does not wait for the host.
  look(keyboardInputService.latestContext);
  ask();
  const subscriptions = [
    keyboardInputService.addListener("onTextDidChange", look),
    keyboardInputService.addListener("onKeyboardWillShow", () => {
      settle = info.getState().expectCapital();
      ask();
    }),
  ];
  return () => {
    for (const subscription of subscriptions) subscription.remove();
  };
}
