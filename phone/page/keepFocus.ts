/**
 * A "mousedown" handler for controls outside the text field. It prevents them from taking the
 * focus, which would close the keyboard.
 */
export const keepFocus = (event: { preventDefault(): void }) => event.preventDefault();
