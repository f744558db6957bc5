import type { ForegroundApp } from "../contract";
import type { Phone } from "../core/Phone";
import type { Notes } from "./Notes";

interface PageState {
  front: ForegroundApp;
  /** The text and selection of the note. Undefined if the note did not have the focus. */
  note?: ReturnType<Notes["getState"]>;
}

const PAGE_STATE_STORAGE_KEY = "phone-place";

/**
 * Restores the open app, and the note's focus and selection, after the page reloads. During
 * development, a keyboard that was open in Notes therefore reopens after each code change.
 */
export function persistPageState(phone: Phone, notes: Notes): void {
  const { front, note }: PageState = JSON.parse(
    sessionStorage.getItem(PAGE_STATE_STORAGE_KEY) ?? "{}",
  );
  if (note) notes.setText(note.text, note.selectionStart, note.selectionEnd);
  else if (front) phone.showApp(front);

  // Reload a page that the browser has restored from its back/forward cache, because its connection
  // to the phone is closed.
  window.addEventListener("pageshow", ({ persisted }) => persisted && location.reload());
  // Save the state in "beforeunload", because Firefox closes the connection to the phone right
  // afterwards, before "pagehide".
  window.addEventListener("beforeunload", () => {
    const isNoteFocused = phone.hostField.textField === notes.getTextField(notes.element);
    const pageState: PageState = {
      front: phone.foregroundApp,
      note: isNoteFocused ? notes.getState() : undefined,
    };
    sessionStorage.setItem(PAGE_STATE_STORAGE_KEY, JSON.stringify(pageState));
  });
}
