/**
 * What the keyboard will also start, already in its place in the order. Whoever
 * builds one of these puts the real one where this one is imported.
 */

/** The composition engine's state. */
export const useInitInputMethodEngine = () => {};
