import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import type { KeyPressHandler } from "../KeyPressHandler";
import type { InputKey } from "../keys/InputKey";
import { createBackspaceHandlers } from "../useBackspaceKey";
import type { KeyPress } from "./KeyPress";

export function createBackspacePress(keyPressHandler: KeyPressHandler, key: InputKey): KeyPress {
  const { startHold, stopHold, shouldSkipBackspaceReleaseDispatch } =
    createBackspaceHandlers(triggerInputMethodHaptic);
  startHold();
  return {
    release() {
      stopHold();
      if (!shouldSkipBackspaceReleaseDispatch()) keyPressHandler.typeKey(key);
    },
    cancel: stopHold,
  };
}
