const TEXT_FIELD_SELECTOR = "input, textarea";

/** The content elements of all open modals. The last one is on top. */
const openModals = new Set<Element>();

/**
 * Makes all elements outside the topmost modal inert. As on Android, keys and screen readers can
 * then reach only the modal.
 */
function updateInertElements(): void {
  const topWindow = [...openModals].at(-1);
  // Don't disable the focused text field, so that the user can continue typing.
  const focusedField = document.activeElement?.closest(TEXT_FIELD_SELECTOR);
  for (const element of document.body.children) {
    const isInteractive =
      !topWindow || element.contains(topWindow) || (focusedField && element.contains(focusedField));
    element.toggleAttribute("inert", !isInteractive);
  }
}

/**
 * Registers an open modal. Returns a function that unregisters it and restores the previous focus.
 */
export function openModalWindow(content: Element, previouslyFocused: Element | null): () => void {
  openModals.add(content);
  updateInertElements();
  document.addEventListener("focusin", updateInertElements);
  return () => {
    openModals.delete(content);
    updateInertElements();
    if (openModals.size === 0) document.removeEventListener("focusin", updateInertElements);
    // Don't focus a text field again, because that would open the keyboard.
    if (document.activeElement !== document.body || previouslyFocused?.matches(TEXT_FIELD_SELECTOR))
      return;
    if (previouslyFocused instanceof HTMLElement) previouslyFocused.focus({ preventScroll: true });
  };
}
