/**
 * Spanish punctuation marks at the start of questions and exclamations. A long press on the mark
 * for the end offers them.
 */
export const INVERTED_PUNCTUATION = { "?": "¿", "!": "¡" };

/** Long-press variants in the view with digits, for some layouts. */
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
