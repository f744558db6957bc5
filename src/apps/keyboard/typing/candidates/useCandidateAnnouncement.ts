import { useEffect } from "react";
import { AccessibilityInfo } from "react-native";
import { useAccessibilityState } from "../../../../foundation/state/accessibilityState";
import type { InputMethodCandidate } from "../../../../keyboard-engine/composition/inputMethodEngineState";

/**
 * Keeps the announcement short. Screen reader users can find the other candidates by exploring the
 * screen.
 */
const MAX_ANNOUNCED_CANDIDATES = 3;

/** Makes the screen reader announce the first candidates whenever they change. */
export function useCandidateAnnouncement(candidates: InputMethodCandidate[]): void {
  const isScreenReaderOn = useAccessibilityState((state) => state.isScreenReaderOn);
  const announcement = isScreenReaderOn
    ? candidates
        .slice(0, MAX_ANNOUNCED_CANDIDATES)
        .map((candidate) => candidate.text)
        .join(", ")
    : "";
  useEffect(() => {
    if (announcement) AccessibilityInfo.announceForAccessibility(announcement);
  }, [announcement]);
}
