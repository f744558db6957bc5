const TEXT_FIELD_SELECTOR = "input, textarea";

/** Of the app, over its pages; the last one is in front. */
const openWindows = new Set<Element>();

/** Keys and screen readers reach the window in front alone, as on a phone. */
function updateInertElements(): void {
  const topWindow = [...openWindows].at(-1);
  // A text that is being written goes on.
  const focusedField = document.activeElement?.closest(TEXT_FIELD_SELECTOR);
  for (const element of document.body.children) {
    const isInteractive =
      !topWindow || element.contains(topWindow) || (focusedField && element.contains(focusedField));
    element.toggleAttribute("inert", !isInteractive);
  }
}

/** Until the returned function is called; the focus then goes back to where it was. */
export function openModalWindow(content: Element, previouslyFocused: Element | null): () => void {
  openWindows.add(content);
  updateInertElements();
  document.addEventListener("focusin", updateInertElements);
  return () => {
    openWindows.delete(content);
    updateInertElements();
    if (openWindows.size === 0) document.removeEventListener("focusin", updateInertElements);
    // A field would bring the keyboard up again.
    if (document.activeElement !== document.body || previouslyFocused?.matches(TEXT_FIELD_SELECTOR))
      return;
    if (previouslyFocused instanceof HTMLElement) previouslyFocused.focus({ preventScroll: true });
  };
}
