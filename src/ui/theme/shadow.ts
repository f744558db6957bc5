/** Under the dark boxes that tell something over a page. */
export const MESSAGE_SHADOW = { boxShadow: "4px 6px 6px rgba(0, 0, 0, 0.2)" };

/** Under what floats over a page and can be pressed. */
export const FLOATING_SHADOW = { boxShadow: "0 4px 16px rgba(0, 0, 0, 0.16)" };

/** Under a row that a finger has lifted out of its list. */
export const DRAGGED_SHADOW = { boxShadow: "0 14px 14px rgba(0, 0, 0, 0.03)" };

/** Under the thumb of a switch. */
export const THUMB_SHADOW = { boxShadow: "0 2px 4px rgba(10, 13, 18, 0.1)" };
