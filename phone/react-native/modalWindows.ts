const TEXT_FIELD_SELECTOR = "input, textarea";

/** The contents of the app's open modals. The last one is on top. */
const openWindows = new Set<Element>();

/**
 * Disables all elements outside the topmost modal, so that only the modal can be reached with keys
 * and screen readers, as on Android.
 */
function updateInertElements(): void {
  const topWindow = [...openWindows].at(-1);
  // The focused text field must stay enabled, so that the user can continue typing.
  const focusedField = document.activeElement?.closest(TEXT_FIELD_SELECTOR);
  for (const element of document.body.children) {
    const isInteractive =
      !topWindow || element.contains(topWindow) || (focusedField && element.contains(focusedField));
    element.toggleAttribute("inert", !isInteractive);
  }
}

/**
 * Registers an open modal. The returned function must be called when the modal closes, and restores
 * the previous focus.
 */
export function openModalWindow(content: Element, previouslyFocused: Element | null): () => void {
  openWindows.add(content);
  updateInertElements();
  document.addEventListener("focusin", updateInertElements);
  return () => {
    openWindows.delete(content);
    updateInertElements();
    if (openWindows.size === 0) document.removeEventListener("focusin", updateInertElements);
    // Do not focus a text field, because that would open the keyboard again.
    if (document.activeElement !== document.body || previouslyFocused?.matches(TEXT_FIELD_SELECTOR))
      return;
    if (previouslyFocused instanceof HTMLElement) previouslyFocused.focus({ preventScroll: true });
  };
}
