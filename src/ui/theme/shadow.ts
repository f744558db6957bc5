/** Under the dark boxes that tell something over a page. */
export const BOX_SHADOW = { boxShadow: "4px 6px 6px rgba(0, 0, 0, 0.2)" };

/** Under what floats over a page and can be pressed. */
export const FLOATING_SHADOW = { boxShadow: "0 4px 16px rgba(0, 0, 0, 0.16)" };
