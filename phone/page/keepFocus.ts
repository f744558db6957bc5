/**
 * A "mousedown" handler that prevents a control from taking the focus from the text field, which
 * would close the keyboard.
 */
export const keepFocus = (event: { preventDefault(): void }) => event.preventDefault();
