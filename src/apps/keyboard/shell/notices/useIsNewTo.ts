import {
  useAppOnboardingState,
  useIsProgressKnown,
} from "../../../../foundation/state/appOnboardingState";
import { useKeyboardContext } from "../../../../keyboard-engine/host/keyboardContext";

/** Whether somebody writes in another app and has not been shown this card yet. */
export function useIsNewTo(
  card: "hasFinishKeyboardSwipeGuide" | "hasFinishKeyboardSettingsGuide",
): boolean {
  const { isReady, isSelfApp } = useKeyboardContext();
  const isKnown = useIsProgressKnown();
  const hasSeen = useAppOnboardingState((state) => state[card]);
  return isReady && !isSelfApp && isKnown && !hasSeen;
}
