import { useEffect, useRef } from "react";
import { create } from "zustand";
import { useAppOnboardingState } from "../../../../foundation/state/appOnboardingState";
import { useKeyboardSettingsState } from "../../../../input-methods/settings/keyboardSettingsState";
import { useKeyboardContext } from "../../../../keyboard-engine/host/keyboardContext";
import { useSwipeInfoState } from "../swipeInfo";

/**
 * Whether to display the tip about the page switcher. It appears after the user has switched from
 * the voice page to a typing page.
 */
export const useKeyboardSettingsGuideState = create<{ visible: boolean }>()(() => ({
  visible: false,
}));

export function useInitKeyboardSettingsGuide(): void {
  const currentIndex = useSwipeInfoState((state) => state.currentIndex);
  const { isSelfApp } = useKeyboardContext();
  const previousIndex = useRef<number | null>(null);
  useEffect(() => {
    const previous = previousIndex.current;
    previousIndex.current = currentIndex;
    if (previous === null || previous === currentIndex || isSelfApp) return;
    const { entries } = useKeyboardSettingsState.getState();
    const isFromVoice =
      entries[previous]?.type === "voice" && entries[currentIndex]?.type === "ime";
    const { hasFinishKeyboardSettingsGuide } = useAppOnboardingState.getState();
    if (isFromVoice && !hasFinishKeyboardSettingsGuide) {
      useKeyboardSettingsGuideState.setState({ visible: true });
    }
  }, [currentIndex, isSelfApp]);
}
