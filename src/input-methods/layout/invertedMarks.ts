/** They open a question or an exclamation, and lie under the mark that ends it. */
export const INVERTED_MARKS = { "?": "¿", "!": "¡" };
