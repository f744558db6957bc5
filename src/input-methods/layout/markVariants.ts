/** They open a question or an exclamation, and lie under the mark that ends it. */
export const INVERTED_MARKS = { "?": "¿", "!": "¡" };

/** Among the digits of some keyboards. */
export const MARKS_BESIDE_DIGITS = {
  "0": "° 0",
  "-": "- – — ·",
  "/": "\\ /",
  "&": "& §",
  '"': '" „ « » “ ”',
  ".": "… .",
  "?": "? ¿",
  "!": "! ¡",
  "'": "‘ ' ` ’",
};

export const MARKS_BESIDE_SYMBOLS = { ".": "… .", "?": "? ¿", "!": "! ¡", "'": "‘ ' ` ′" };
