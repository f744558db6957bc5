import { useEffect, useMemo } from "react";
import { inputMethodEngineService } from "../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../keyboard-engine/composition/inputMethodEngineState";
import { triggerInputMethodHaptic } from "../../../keyboard-engine/haptics";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import { enqueueTyping } from "./enqueueTyping";

const HOLD_DELAY = 400;
const REPEAT_INTERVAL = 80;

/** Either of what is being composed or of the host's text. */
export async function canBackspaceDelete(): Promise<boolean> {
  const { isComposing, input, composition } = useInputMethodEngineState.getState();
  const isWritten = isComposing || composition.preedit !== "" || input !== "";
  return isWritten || keyboardInputService.hasInputText();
}

function handleBackspace(): void {
  enqueueTyping(() => inputMethodEngineService.processBackspace());
}

/** Deletes once for a tap, and again and again while the key is held. */
export function useBackspaceKey(triggerHaptic = triggerInputMethodHaptic) {
  const key = useMemo(() => createBackspaceKey(triggerHaptic), [triggerHaptic]);
  useEffect(() => key.stopHold, [key]);
  return key;
}

export function createBackspaceKey(triggerHaptic: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hasDeleted = false;
  /** What the hold before has begun must not delete any more. */
  let hold = 0;
  let isDeleting = false;

  /** When its turn comes: by then the finger may have lifted. */
  async function deleteWhileHeld(own: number): Promise<void> {
    const canDelete = own === hold && (await canBackspaceDelete().catch(() => false));
    if (own !== hold) return;
    hasDeleted = true;
    if (canDelete) triggerHaptic();
    await inputMethodEngineService.processBackspace();
  }

  function stopHold(): void {
    clearTimeout(timer);
    hold++;
  }

  return {
    startHold(): void {
      stopHold();
      hasDeleted = false;
      isDeleting = false;
      const own = hold;
      const repeat = () => {
        timer = setTimeout(repeat, REPEAT_INTERVAL);
        if (isDeleting) return;
        isDeleting = true;
        enqueueTyping(() =>
          deleteWhileHeld(own).finally(() => {
            isDeleting = false;
          }),
        );
      };
      timer = setTimeout(repeat, HOLD_DELAY);
    },
    stopHold,
    /** Whether the hold that now ends has deleted already. */
    shouldSkipBackspaceReleaseDispatch(): boolean {
      const skip = hasDeleted;
      hasDeleted = false;
      return skip;
    },
    canBackspaceDelete,
    handleBackspace,
  };
}
