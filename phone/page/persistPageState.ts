import type { ForegroundApp } from "../contract";
import type { Phone } from "../core/Phone";
import type { Notes } from "./Notes";

interface PageState {
  front: ForegroundApp;
  /** The note, while it was being written. */
  note?: ReturnType<Notes["getState"]>;
}

const PAGE_STATE_KEY = "phone-place";

/**
 * A page that loads itself anew shows what it showed before: whoever changes the
 * keyboard's code sees the keyboard again.
 */
export function persistPageState(phone: Phone, notes: Notes): void {
  const { front, note }: PageState = JSON.parse(sessionStorage.getItem(PAGE_STATE_KEY) ?? "{}");
  if (note) notes.setText(note.text, note.selectionStart, note.selectionEnd);
  else if (front) phone.show(front);

  // A browser that goes back to a page brings its picture, but not its way to the phone.
  window.addEventListener("pageshow", ({ persisted }) => persisted && location.reload());
  // Firefox cuts the phone off after this event, and hides the page later still.
  window.addEventListener("beforeunload", () => {
    const isNoteFocused = phone.hostField.textField === notes.getTextField(notes.element);
    const pageState: PageState = {
      front: phone.foregroundApp,
      note: isNoteFocused ? notes.getState() : undefined,
    };
    sessionStorage.setItem(PAGE_STATE_KEY, JSON.stringify(pageState));
  });
}
