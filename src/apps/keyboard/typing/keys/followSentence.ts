import type { KeyboardInputContext } from "../../../../foundation/native/stored/KeyboardInputContext";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import type { InputMethodInfoStore } from "../inputMethodInfo";
import { beginsSentence } from "./beginsSentence";

/**
 * While a page is in view, its first letter in each field is a capital where a sentence
 * begins. Whoever mends a text deletes or taps into it before they write that letter.
 */
export function followSentence(info: InputMethodInfoStore): () => void {
  let settle = info.getState().expectCapital();
  const look = (context: KeyboardInputContext | null) =>
    context && settle(() => beginsSentence(context));
  const ask = () => runBeside(keyboardInputService.getInputContext().then(look, () => {}));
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
