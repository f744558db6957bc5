import {
  useAppOnboardingState,
  useIsOnboardingProgressLoaded,
} from "../../../../foundation/state/appOnboardingState";
import { useKeyboardContext } from "../../../../keyboard-engine/host/keyboardContext";

/**
 * Whether to display this guide: the user is typing in another app than the main app, and hasn't
 * finished the guide yet.
 */
export function useIsGuideDue(
  finishedFlag: "hasFinishKeyboardSwipeGuide" | "hasFinishKeyboardSettingsGuide",
): boolean {
  const { isReady, isSelfApp } = useKeyboardContext();
  const isProgressKnown = useIsOnboardingProgressLoaded();
  const isFinished = useAppOnboardingState((state) => state[finishedFlag]);
  return isReady && !isSelfApp && isProgressKnown && !isFinished;
}
