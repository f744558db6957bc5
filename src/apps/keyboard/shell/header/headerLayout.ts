/** Position and height of the header in points. The typing keys begin directly below it. */
export const GLOBAL_HEADER_TOP = 12;
export const GLOBAL_HEADER_HEIGHT = 52;
