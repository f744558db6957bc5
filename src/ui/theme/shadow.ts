/** Under the dark boxes that float over a page. */
export const SHADOW = { boxShadow: "4px 6px 6px rgba(0, 0, 0, 0.2)" };
