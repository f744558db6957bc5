/** Under what floats over the keys. It comes and goes with every key, and must cost nothing. */
export const BUBBLE_SHADOW =
  "0px 4px 6px rgba(17, 17, 17, 0.05), 0px 12px 16px rgba(17, 17, 17, 0.12)";

/** The same for shapes that are no rectangles. */
export const FLICK_SHADOW = "drop-shadow(0px 8px 6px rgba(17, 17, 17, 0.12))";
