/** A long press on "?" types "¿", and on "!" types "¡". */
export const INVERTED_PUNCTUATION = { "?": "¿", "!": "¡" };

/** Long-press characters in the view with digits. Only some layouts use them. English does not. */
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
