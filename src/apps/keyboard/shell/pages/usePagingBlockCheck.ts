import { useCallback } from "react";
import { useKeyboardContext } from "../../../../keyboard-engine/host/keyboardContext";
import { voiceTooltipStore } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { isDictationActive } from "../../../../services/voice/dictation";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { useSelectModeContext } from "../selectMode";
import { useSymbolBubbleStore } from "../symbolBubble";

/**
 * Returns a function that checks whether page changes are currently blocked. It reads the stores on
 * each call instead of subscribing to them, so that store changes don't re-render the pages.
 */
export function usePagingBlockCheck(): () => boolean {
  const isSelectModeShown = useLatestRef(useSelectModeContext().isShow);
  const isSelfApp = useLatestRef(useKeyboardContext().isSelfApp);
  return useCallback(
    () =>
      isSelectModeShown.current ||
      useSymbolBubbleStore.getState().visible ||
      isDictationActive() ||
      (isSelfApp.current && isStartTipVisible()),
    [isSelectModeShown, isSelfApp],
  );
}

function isStartTipVisible(): boolean {
  const tips = voiceTooltipStore.getState();
  return (
    tips.startDictationTipVisible ||
    tips.startEditDictationTipVisible ||
    tips.startEditSelectedTipVisible ||
    tips.startTranslationTipVisible
  );
}
