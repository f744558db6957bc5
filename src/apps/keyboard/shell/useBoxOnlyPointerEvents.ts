import { useAccessibilityState } from "../../../foundation/state/accessibilityState";

/**
 * Returns the `pointerEvents` of a view whose children must not receive touches. While a screen
 * reader is on, the value is "auto": a screen reader finds only views that receive hover events,
 * and React Native sends none to "box-only" views.
 */
export const useBoxOnlyPointerEvents = () =>
  useAccessibilityState((state) => (state.isScreenReaderOn ? "auto" : "box-only"));
