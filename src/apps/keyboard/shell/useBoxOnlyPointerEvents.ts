import { useAccessibilityState } from "../../../foundation/state/accessibilityState";

/**
 * Returns the `pointerEvents` for a view whose children must not receive touches. This is normally
 * "box-only". It is "auto" while a screen reader is on: React Native sends no hover events to
 * "box-only" views, and screen readers need these events to find a view.
 */
export const useBoxOnlyPointerEvents = () =>
  useAccessibilityState((state) => (state.isScreenReaderOn ? "auto" : "box-only"));
