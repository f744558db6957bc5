import type { InputMethodInfoStore } from "./inputMethodInfo";
import { shiftAtSentenceStart } from "./keys/shiftAtSentenceStart";
import type { KeyTouchDispatcher } from "./touches/KeyTouchDispatcher";

/** A page's keys are there to be pressed until the returned function is called. */
export function activatePage(
  infoStore: InputMethodInfoStore,
  touchDispatcher: KeyTouchDispatcher,
  keyboardId: string,
): () => void {
  // Every page opens on its letters.
  infoStore.getState().reset();
  const stopAutoShift = shiftAtSentenceStart(infoStore);
  const stopTouchDispatch = touchDispatcher.startListening(keyboardId);
  return () => {
    stopTouchDispatch();
    stopAutoShift();
    infoStore.getState().reset();
  };
}
