/** Soft and deep, under whatever floats over the keys. */
export const BUBBLE_SHADOW =
  "drop-shadow(0px 4px 3px rgba(17, 17, 17, 0.03)) drop-shadow(0px 12px 8px rgba(17, 17, 17, 0.1))";
