import type { InputMethodInfoStore } from "./inputMethodInfo";
import { shiftAtSentenceStart } from "./keys/shiftAtSentenceStart";
import type { KeyTouchDispatcher } from "./touches/KeyTouchDispatcher";

/** Makes the keys of a page respond to touches until the returned function is called. */
export function activatePage(
  infoStore: InputMethodInfoStore,
  touchDispatcher: KeyTouchDispatcher,
  keyboardId: string,
): () => void {
  // A page always opens with its letters, even if the user left it with digits or symbols.
  infoStore.getState().reset();
  const stopAutoShift = shiftAtSentenceStart(infoStore);
  const stopTouchDispatch = touchDispatcher.startListening(keyboardId);
  return () => {
    stopTouchDispatch();
    stopAutoShift();
    infoStore.getState().reset();
  };
}
