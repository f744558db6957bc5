/** Shadow of dark messages over a page, such as toasts. */
export const MESSAGE_SHADOW = { boxShadow: "4px 6px 6px rgba(0, 0, 0, 0.2)" };

/** Shadow of controls that float over a page, such as menus. */
export const FLOATING_SHADOW = { boxShadow: "0 4px 16px rgba(0, 0, 0, 0.16)" };

/** Shadow of a row that the user drags to another position in its list. */
export const DRAGGED_SHADOW = { boxShadow: "0 14px 14px rgba(0, 0, 0, 0.03)" };

/** Shadow of a switch's thumb. */
export const THUMB_SHADOW = { boxShadow: "0 2px 4px rgba(10, 13, 18, 0.1)" };
