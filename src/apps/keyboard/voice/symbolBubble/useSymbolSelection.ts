import { useEffect } from "react";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { useGestureInfoState, useGestureInfoStore } from "../../shell/gestureInfo";
import type { SymbolBubblePayload } from "../../shell/symbolBubble";
import { findItemIndex } from "./bubbleRow";

/** Returns the index of the symbol under the finger. Selects this symbol when the finger lifts. */
export function useSymbolSelection(payload: SymbolBubblePayload): number {
  const gestureStore = useGestureInfoStore();
  const { items, keyLayout } = payload;
  const selectedIndex = useGestureInfoState(({ absoluteX }) =>
    findItemIndex(absoluteX, keyLayout, items.length),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: vibrates whenever the selected symbol changes
  useEffect(triggerKeyboardHaptic, [selectedIndex]);

  useEffect(
    () =>
      gestureStore.subscribe((current, previous) => {
        if (!previous.isPanning || current.isPanning) return;
        const { items, keyLayout, onSelect, onDismiss } = payload;
        const item = items[findItemIndex(current.absoluteX, keyLayout, items.length)];
        if (item === undefined || current.isCancelled) onDismiss();
        else onSelect(item);
      }),
    [gestureStore, payload],
  );
  return selectedIndex;
}
