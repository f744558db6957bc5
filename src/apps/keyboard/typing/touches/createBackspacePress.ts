import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import type { InputKey } from "../keys/InputKey";
import type { TypingPage } from "../TypingPage";
import { createBackspaceKey } from "../useBackspaceKey";
import type { KeyPress } from "./KeyPress";

export function createBackspacePress(page: TypingPage, key: InputKey): KeyPress {
  const { startHold, stopHold, shouldSkipBackspaceReleaseDispatch } =
    createBackspaceKey(triggerInputMethodHaptic);
  startHold();
  return {
    release() {
      stopHold();
      if (!shouldSkipBackspaceReleaseDispatch()) page.typeKey(key);
    },
    cancel: stopHold,
  };
}
