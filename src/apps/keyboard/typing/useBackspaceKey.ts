import { useEffect, useMemo } from "react";
import { inputMethodEngineService } from "../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../keyboard-engine/composition/inputMethodEngineState";
import { triggerInputMethodHaptic } from "../../../keyboard-engine/haptics";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import { enqueueTyping } from "./enqueueTyping";

const HOLD_DELAY_MS = 400;
const REPEAT_INTERVAL_MS = 80;

/** Either of what is being composed or of the host's text. */
export async function canBackspaceDelete(): Promise<boolean> {
  const { isComposing, input, composition } = useInputMethodEngineState.getState();
  const hasComposition = isComposing || composition.preedit !== "" || input !== "";
  return hasComposition || keyboardInputService.hasInputText();
}

function handleBackspace(): void {
  enqueueTyping(() => inputMethodEngineService.processBackspace());
}

/** Deletes once for a tap, and again and again while the key is held. */
export function useBackspaceKey(triggerHaptic = triggerInputMethodHaptic) {
  const handlers = useMemo(() => createBackspaceHandlers(triggerHaptic), [triggerHaptic]);
  useEffect(() => handlers.stopHold, [handlers]);
  return handlers;
}

export function createBackspaceHandlers(triggerHaptic: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hasDeleted = false;
  /** What the hold before has begun must not delete any more. */
  let currentHoldId = 0;
  let isDeleting = false;

  /** When its turn comes: by then the finger may have lifted. */
  async function deleteWhileHeld(holdId: number): Promise<void> {
    const canDelete = holdId === currentHoldId && (await canBackspaceDelete().catch(() => false));
    if (holdId !== currentHoldId) return;
    hasDeleted = true;
    if (canDelete) triggerHaptic();
    await inputMethodEngineService.processBackspace();
  }

  function stopHold(): void {
    clearTimeout(timer);
    currentHoldId++;
  }

  return {
    startHold(): void {
      stopHold();
      hasDeleted = false;
      isDeleting = false;
      const holdId = currentHoldId;
      const repeatDeletion = () => {
        timer = setTimeout(repeatDeletion, REPEAT_INTERVAL_MS);
        if (isDeleting) return;
        isDeleting = true;
        enqueueTyping(() =>
          deleteWhileHeld(holdId).finally(() => {
            isDeleting = false;
          }),
        );
      };
      timer = setTimeout(repeatDeletion, HOLD_DELAY_MS);
    },
    stopHold,
    /** Whether the hold that now ends has deleted already. */
    shouldSkipBackspaceReleaseDispatch(): boolean {
      const shouldSkip = hasDeleted;
      hasDeleted = false;
      return shouldSkip;
    },
    canBackspaceDelete,
    handleBackspace,
  };
}
