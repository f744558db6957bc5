import type { KeyboardInputContext } from "../../../../foundation/native/stored/KeyboardInputContext";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { getContextFullText, includesText } from "../../../../keyboard-engine/host/contextSnapshot";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import type { InputMethodInfoStore } from "../inputMethodInfo";
import { isAtSentenceStart } from "./isAtSentenceStart";

/** Between two looks for what an app does not tell: nobody sends a text and writes on sooner. */
const FIELD_CHECK_INTERVAL_MS = 250;
/** For half a minute after the last change. Who sends later shows it with their next touch. */
const MAX_FIELD_CHECKS = 120;

/**
 * While a page is in view, its first letter in each field is a capital where a sentence
 * begins, and so is the first one after the field has become empty. Whoever mends a text
 * deletes or taps into it before they write that letter.
 */
export function shiftAtSentenceStart(infoStore: InputMethodInfoStore): () => void {
  const { startAutoShift, method } = infoStore.getState();
  const { autoCapitalize } = method.behaviors;
  let updateAutoShift = startAutoShift();
  let isFieldEmpty = true;
  let checkCount = 0;
  const handleFieldContext = (context: KeyboardInputContext | null) => {
    if (!context || !includesText(context)) return;
    const wasFieldEmpty = isFieldEmpty;
    isFieldEmpty = getContextFullText(context) === "";
    // Elsewhere only the person says so, maybe with the touch by which this is heard.
    if (autoCapitalize && isFieldEmpty && !wasFieldEmpty) fireAndForget(restartAutoShift());
    updateAutoShift(() => isAtSentenceStart(context));
  };
  /** Unless letters are on their way, of which the host has not told. */
  const restartAutoShift = async () => {
    await keyboardInputService.waitForHost();
    if (!isFieldEmpty) return;
    updateAutoShift = startAutoShift();
    handleFieldContext(keyboardInputService.latestContext);
  };
  const checkField = () =>
    fireAndForget(keyboardInputService.getInputContext().then(handleFieldContext, () => {}));
  checkField();
  const subscriptions = [
    keyboardInputService.addListener("onTextDidChange", (context) => {
      checkCount = 0;
      handleFieldContext(context);
    }),
    keyboardInputService.addListener("onKeyboardWillShow", () => {
      updateAutoShift = startAutoShift();
      checkField();
    }),
  ];
  // Some apps send the text, empty their field and say nothing of it.
  const checkFieldAgain = () => {
    if (!isFieldEmpty && checkCount++ < MAX_FIELD_CHECKS) checkField();
  };
  const timer = autoCapitalize ? setInterval(checkFieldAgain, FIELD_CHECK_INTERVAL_MS) : undefined;
  return () => {
    clearInterval(timer);
    for (const subscription of subscriptions) subscription.remove();
  };
}
