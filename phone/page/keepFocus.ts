/**
 * For the "mousedown" of controls beside the field that is written in: they must
 * not take the focus from it, or the keyboard would go.
 */
export const keepFocus = (event: { preventDefault(): void }) => event.preventDefault();
