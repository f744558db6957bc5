import type { InputMethodInfoStore } from "./inputMethodInfo";
import { enableShiftAtSentenceStart } from "./keys/enableShiftAtSentenceStart";
import type { KeyTouchDispatcher } from "./touches/KeyTouchDispatcher";

/** Makes the page's keys respond to touches. Returns a function that stops this. */
export function activateTypingPage(
  infoStore: InputMethodInfoStore,
  touchDispatcher: KeyTouchDispatcher,
  keyboardId: string,
): () => void {
  // Always open the page with its letters, even if it last displayed digits or symbols.
  infoStore.getState().reset();
  const stopAutoShift = enableShiftAtSentenceStart(infoStore);
  const stopTouchDispatch = touchDispatcher.startListening(keyboardId);
  return () => {
    stopTouchDispatch();
    stopAutoShift();
    infoStore.getState().reset();
  };
}
