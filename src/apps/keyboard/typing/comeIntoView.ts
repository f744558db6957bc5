import type { InputMethodInfoStore } from "./inputMethodInfo";
import { shiftAtSentenceStart } from "./keys/shiftAtSentenceStart";
import type { KeyTouches } from "./touches/KeyTouches";

/** A page's keys are there to be pressed until the returned function is called. */
export function comeIntoView(
  info: InputMethodInfoStore,
  touches: KeyTouches,
  keyboardId: string,
): () => void {
  // Every page opens on its letters.
  info.getState().reset();
  const stopSentence = shiftAtSentenceStart(info);
  const stopTouches = touches.follow(keyboardId);
  return () => {
    stopTouches();
    stopSentence();
    info.getState().reset();
  };
}
