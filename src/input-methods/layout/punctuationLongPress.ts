/** They open a question or an exclamation, and lie under the mark that ends it. */
export const INVERTED_PUNCTUATION = { "?": "¿", "!": "¡" };

/** Among the digits of some keyboards. */
export const NUMERIC_PUNCTUATION = {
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

export const SYMBOL_PUNCTUATION = { ".": "… .", "?": "? ¿", "!": "! ¡", "'": "‘ ' ` ′" };
