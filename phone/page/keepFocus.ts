/**
 * A "mousedown" handler for controls outside the focused text field. Without it, they would take
 * the focus, and the keyboard would close.
 */
export const keepFocus = (event: { preventDefault(): void }) => event.preventDefault();
