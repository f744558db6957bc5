import type { KeyboardInputContext } from "../../../../foundation/native/stored/KeyboardInputContext";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { getContextFullText, includesText } from "../../../../keyboard-engine/host/contextSnapshot";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import type { InputMethodInfoStore } from "../inputMethodInfo";
import { beginsSentence } from "./beginsSentence";

/** Between two looks for what an app does not tell: nobody sends a text and writes on sooner. */
const LOOK_INTERVAL = 250;
/** For half a minute after the last change. Who sends later shows it with their next touch. */
const LOOKS = 120;

/**
 * While a page is in view, its first letter in each field is a capital where a sentence
 * begins, and so is the first one after the field has become empty. Whoever mends a text
 * deletes or taps into it before they write that letter.
 */
export function shiftAtSentenceStart(info: InputMethodInfoStore): () => void {
  const { expectCapital, method } = info.getState();
  const { autoCapitalize } = method.behaviors;
  let settle = expectCapital();
  let isEmpty = true;
  let looks = 0;
  const look = (context: KeyboardInputContext | null) => {
    if (!context || !includesText(context)) return;
    const wasEmpty = isEmpty;
    isEmpty = getContextFullText(context) === "";
    // Elsewhere only the person says so, maybe with the touch by which this is heard.
    if (autoCapitalize && isEmpty && !wasEmpty) fireAndForget(beginAnew());
    settle(() => beginsSentence(context));
  };
  /** Unless letters are on their way, of which the host has not told. */
  const beginAnew = async () => {
    await keyboardInputService.waitForHost();
    if (!isEmpty) return;
    settle = expectCapital();
    look(keyboardInputService.latestContext);
  };
  const ask = () => fireAndForget(keyboardInputService.getInputContext().then(look, () => {}));
  ask();
  const subscriptions = [
    keyboardInputService.addListener("onTextDidChange", (context) => {
      looks = 0;
      look(context);
    }),
    keyboardInputService.addListener("onKeyboardWillShow", () => {
      settle = expectCapital();
      ask();
    }),
  ];
  // Some apps send the text, empty their field and say nothing of it.
  const lookAgain = () => {
    if (!isEmpty && looks++ < LOOKS) ask();
  };
  const timer = autoCapitalize ? setInterval(lookAgain, LOOK_INTERVAL) : undefined;
  return () => {
    clearInterval(timer);
    for (const subscription of subscriptions) subscription.remove();
  };
}
