const FIELD = "input, textarea";

/** Of the app, over its pages; the last one is in front. */
const windows = new Set<Element>();

/** Keys and screen readers reach the window in front alone, as on a phone. */
function settle(): void {
  const front = [...windows].at(-1);
  // A text that is being written goes on.
  const field = document.activeElement?.closest(FIELD);
  for (const part of document.body.children) {
    const isOpen = !front || part.contains(front) || (field && part.contains(field));
    part.toggleAttribute("inert", !isOpen);
  }
}

/** Until the returned function is called; the focus then goes back to where it was. */
export function openWindow(content: Element, focused: Element | null): () => void {
  windows.add(content);
  settle();
  document.addEventListener("focusin", settle);
  return () => {
    windows.delete(content);
    settle();
    if (windows.size === 0) document.removeEventListener("focusin", settle);
    // A field would bring the keyboard up again.
    if (document.activeElement !== document.body || focused?.matches(FIELD)) return;
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  };
}
