import type { KeyboardInputContext } from "../../../../foundation/native/stored/KeyboardInputContext";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import {
  getContextFullText,
  includesFieldText,
} from "../../../../keyboard-engine/host/contextSnapshot";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import type { InputMethodInfoStore } from "../inputMethodInfo";
import { isAtSentenceStart } from "./isAtSentenceStart";

/**
 * Polling interval for host apps that clear their field after sending the text without reporting
 * it. Too short for a user to send a message and type the next letter in between.
 */
const FIELD_CHECK_INTERVAL_MS = 250;
/**
 * Polling stops half a minute after the last reported change. If the host app clears the field
 * later, the keyboard notices it at the next touch.
 */
const MAX_FIELD_CHECKS = 120;

/**
 * Turns on shift automatically at the start of a sentence. This applies to the first letter after
 * the user has opened a page, focused a field or emptied it. Until this letter is typed, shift is
 * updated when the caret moves, because the user may first delete something or tap into the text.
 * The returned function stops the automatic updates.
 */
export function enableShiftAtSentenceStart(infoStore: InputMethodInfoStore): () => void {
  const { startAutoShift, method } = infoStore.getState();
  const { autoCapitalize } = method.behaviors;
  let updateAutoShift = startAutoShift();
  let isFieldEmpty = true;
  let checkCount = 0;
  const handleFieldContext = (context: KeyboardInputContext | null) => {
    if (!context || !includesFieldText(context)) return;
    const wasFieldEmpty = isFieldEmpty;
    isFieldEmpty = getContextFullText(context) === "";
    // Skipped without `autoCapitalize`. Otherwise, if the user's tap on shift made the host app
    // report the empty field, shift would be turned off again.
    if (autoCapitalize && isFieldEmpty && !wasFieldEmpty) fireAndForget(restartAutoShift());
    updateAutoShift(() => isAtSentenceStart(context));
  };
  /**
   * Restarts automatic capitalisation after the field has been emptied. First waits until the host
   * app has reported all pending changes. If the field contains text by then, the user has already
   * begun the next word, and nothing happens.
   */
  const restartAutoShift = async () => {
    await keyboardInputService.waitForHostReports();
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
  // Poll the field, because some host apps clear it after sending the text without reporting it.
  const checkFieldAgain = () => {
    if (!isFieldEmpty && checkCount++ < MAX_FIELD_CHECKS) checkField();
  };
  const timer = autoCapitalize ? setInterval(checkFieldAgain, FIELD_CHECK_INTERVAL_MS) : undefined;
  return () => {
    clearInterval(timer);
    for (const subscription of subscriptions) subscription.remove();
  };
}
