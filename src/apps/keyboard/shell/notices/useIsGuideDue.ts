import {
  useAppOnboardingState,
  useIsOnboardingProgressLoaded,
} from "../../../../foundation/state/appOnboardingState";
import { useKeyboardContext } from "../../../../keyboard-engine/host/keyboardContext";

/** Whether somebody writes in another app and has not been shown this card yet. */
export function useIsGuideDue(
  finishedFlag: "hasFinishKeyboardSwipeGuide" | "hasFinishKeyboardSettingsGuide",
): boolean {
  const { isReady, isSelfApp } = useKeyboardContext();
  const isProgressKnown = useIsOnboardingProgressLoaded();
  const isFinished = useAppOnboardingState((state) => state[finishedFlag]);
  return isReady && !isSelfApp && isProgressKnown && !isFinished;
}
