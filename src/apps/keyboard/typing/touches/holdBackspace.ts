import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import type { InputKey } from "../keys/InputKey";
import type { TypingPage } from "../TypingPage";
import { createBackspaceKey } from "../useBackspaceKey";
import type { KeyHold } from "./KeyHold";

export function holdBackspace(page: TypingPage, key: InputKey): KeyHold {
  const { startHold, stopHold, shouldSkipBackspaceReleaseDispatch } =
    createBackspaceKey(triggerInputMethodHaptic);
  startHold();
  return {
    lift() {
      stopHold();
      if (!shouldSkipBackspaceReleaseDispatch()) page.typeKey(key);
    },
    cancel: stopHold,
  };
}
