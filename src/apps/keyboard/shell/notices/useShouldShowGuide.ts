import {
  useAppOnboardingState,
  useIsOnboardingProgressLoaded,
} from "../../../../foundation/state/appOnboardingState";
import { useKeyboardContext } from "../../../../keyboard-engine/host/keyboardContext";

/**
 * Whether to display this guide. True only if the user hasn't finished it yet and is typing in any
 * app except Talvoran's main app.
 */
export function useShouldShowGuide(
  finishedFlag: "hasFinishKeyboardSwipeGuide" | "hasFinishKeyboardSettingsGuide",
): boolean {
  const { isReady, isSelfApp } = useKeyboardContext();
  const isProgressKnown = useIsOnboardingProgressLoaded();
  const isFinished = useAppOnboardingState((state) => state[finishedFlag]);
  return isReady && !isSelfApp && isProgressKnown && !isFinished;
}
