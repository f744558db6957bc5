/** Sizes in points. What a page shows begins below the header. */
export const GLOBAL_HEADER_TOP = 12;
export const GLOBAL_HEADER_HEIGHT = 52;
