/**
 * Shadow of the bubbles above the keys. On most layouts, a bubble appears whenever the user types a
 * character, so its shadow must be cheap to render.
 */
export const BUBBLE_SHADOW =
  "0px 4px 6px rgba(17, 17, 17, 0.05), 0px 12px 16px rgba(17, 17, 17, 0.12)";

/** Shadow for popups that aren't rectangular. */
export const FLICK_SHADOW = "drop-shadow(0px 8px 6px rgba(17, 17, 17, 0.12))";
