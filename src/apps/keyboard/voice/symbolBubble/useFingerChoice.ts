import { useEffect } from "react";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { useGestureInfoState, useGestureInfoStore } from "../../shell/gestureInfo";
import type { SymbolBubblePayload } from "../../shell/symbolBubble";
import { findItem } from "./bubbleRow";

/** Follows the finger along the row and hands out the symbol that it was lifted over. */
export function useFingerChoice(payload: SymbolBubblePayload): number {
  const gestures = useGestureInfoStore();
  const { items, keyLayout } = payload;
  const choice = useGestureInfoState(({ absoluteX }) =>
    findItem(absoluteX, keyLayout, items.length),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: one can feel each step from symbol to symbol.
  useEffect(triggerKeyboardHaptic, [choice]);

  useEffect(
    () =>
      gestures.subscribe((now, before) => {
        if (!before.isPanning || now.isPanning) return;
        const { items, keyLayout, onSelect, onDismiss } = payload;
        const item = items[findItem(now.absoluteX, keyLayout, items.length)];
        if (item === undefined || now.isCancelled) onDismiss();
        else onSelect(item);
      }),
    [gestures, payload],
  );
  return choice;
}
