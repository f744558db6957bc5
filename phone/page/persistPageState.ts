import type { ForegroundApp } from "../contract";
import type { Phone } from "../core/Phone";
import type { Notes } from "./Notes";

interface PageState {
  front: ForegroundApp;
  /** The text and selection of the note if it had the focus. */
  note?: ReturnType<Notes["getState"]>;
}

const PAGE_STATE_KEY = "phone-place";

/**
 * Saves the open app and the note when the page reloads, and restores them afterwards. Developers
 * then see the keyboard again after each change of its code.
 */
export function persistPageState(phone: Phone, notes: Notes): void {
  const { front, note }: PageState = JSON.parse(sessionStorage.getItem(PAGE_STATE_KEY) ?? "{}");
  if (note) notes.setText(note.text, note.selectionStart, note.selectionEnd);
  else if (front) phone.show(front);

  // A page that the browser restores from its history cache has lost its connection to the phone.
  window.addEventListener("pageshow", ({ persisted }) => persisted && location.reload());
  // Save the state now: Firefox closes the connection to the phone right after this event, and
  // "pagehide" comes later.
  window.addEventListener("beforeunload", () => {
    const isNoteFocused = phone.hostField.textField === notes.getTextField(notes.element);
    const pageState: PageState = {
      front: phone.foregroundApp,
      note: isNoteFocused ? notes.getState() : undefined,
    };
    sessionStorage.setItem(PAGE_STATE_KEY, JSON.stringify(pageState));
  });
}
