import type { KeyboardInputContext } from "../../../../foundation/native/stored/KeyboardInputContext";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { getContextFullText, includesText } from "../../../../keyboard-engine/host/contextSnapshot";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import type { InputMethodInfoStore } from "../inputMethodInfo";
import { isAtSentenceStart } from "./isAtSentenceStart";

/**
 * Time between two reads of the field. They are needed because some host apps clear their field
 * after sending the text and don't report it. No user sends a text and types on within this time.
 */
const FIELD_CHECK_INTERVAL_MS = 250;
/**
 * The reads stop half a minute after the last reported change. If the host app clears the field
 * later, the keyboard notices it at the next touch.
 */
const MAX_FIELD_CHECKS = 120;

/**
 * Turns shift on for the first letter that the user types after opening a page, focusing a field or
 * emptying it, if that letter begins a sentence. Until it is typed, shift follows the caret,
 * because the user may first delete something or tap into the text. The returned function stops
 * this.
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
    // Only with `autoCapitalize`. Otherwise, this would turn shift off again if a tap on shift was
    // the touch that made the host app report the empty field.
    if (autoCapitalize && isFieldEmpty && !wasFieldEmpty) fireAndForget(restartAutoShift());
    updateAutoShift(() => isAtSentenceStart(context));
  };
  /**
   * Turns automatic capitals on again for an emptied field. Does nothing if the field contains text
   * once the host app has reported all pending changes: then the user has already begun the next
   * word.
   */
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
  // Some host apps clear their field after sending the text and don't report it.
  const checkFieldAgain = () => {
    if (!isFieldEmpty && checkCount++ < MAX_FIELD_CHECKS) checkField();
  };
  const timer = autoCapitalize ? setInterval(checkFieldAgain, FIELD_CHECK_INTERVAL_MS) : undefined;
  return () => {
    clearInterval(timer);
    for (const subscription of subscriptions) subscription.remove();
  };
}
