import { useAccessibilityState } from "../../../foundation/state/accessibilityState";

/**
 * For a view whose children must not receive touches. React Native sends no hover events
 * to "box-only" views, and a screen reader finds only views that receive them.
 */
export const useBoxOnlyPointerEvents = () =>
  useAccessibilityState((state) => (state.isScreenReaderOn ? "auto" : "box-only"));
