import { useEffect, useMemo } from "react";
import { inputMethodEngineService } from "../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../keyboard-engine/composition/inputMethodEngineState";
import { triggerInputMethodHaptic } from "../../../keyboard-engine/haptics";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import { enqueueTyping } from "./enqueueTyping";

const HOLD_DELAY_MS = 400;
const REPEAT_INTERVAL_MS = 80;

/** Whether backspace has anything to delete: composing text or other text in the field. */
export async function canBackspaceDelete(): Promise<boolean> {
  const { isComposing, input, composition } = useInputMethodEngineState.getState();
  const hasComposition = isComposing || composition.preedit !== "" || input !== "";
  return hasComposition || keyboardInputService.hasInputText();
}

function handleBackspace(): void {
  enqueueTyping(() => inputMethodEngineService.processBackspace());
}

/**
 * Returns the touch handlers of a backspace key. A tap deletes once, and a long press deletes
 * repeatedly.
 */
export function useBackspaceKey(triggerHaptic = triggerInputMethodHaptic) {
  const handlers = useMemo(() => createBackspaceHandlers(triggerHaptic), [triggerHaptic]);
  useEffect(() => handlers.stopHold, [handlers]);
  return handlers;
}

export function createBackspaceHandlers(triggerHaptic: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let hasDeleted = false;
  /**
   * Changes when the key is pressed or released, so that deletions queued before that are skipped.
   */
  let currentHoldId = 0;
  let isDeleting = false;

  /** Deletes text only if the key is still pressed when the queued edit runs. */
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
    /**
     * Whether the long press has already triggered a deletion. If so, releasing the key must not
     * delete anything more.
     */
    shouldSkipBackspaceReleaseDispatch(): boolean {
      const shouldSkip = hasDeleted;
      hasDeleted = false;
      return shouldSkip;
    },
    canBackspaceDelete,
    handleBackspace,
  };
}
