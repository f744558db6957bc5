import type { Front } from "../contract";
import type { Phone } from "../core/Phone";
import type { Notes } from "./Notes";

interface Place {
  front: Front;
  /** The note, while it was being written. */
  note?: ReturnType<Notes["state"]>;
}

const PLACE_KEY = "phone-place";

/**
 * A page that loads itself anew shows what it showed before: whoever changes the
 * keyboard's code sees the keyboard again.
 */
export function keepPlace(phone: Phone, notes: Notes): void {
  const { front, note }: Place = JSON.parse(sessionStorage.getItem(PLACE_KEY) ?? "{}");
  if (note) notes.set(note.text, note.selectionStart, note.selectionEnd);
  else if (front) phone.show(front);

  // A browser that goes back to a page brings its picture, but not its way to the phone.
  window.addEventListener("pageshow", ({ persisted }) => persisted && location.reload());
  // Firefox cuts the phone off after this event, and hides the page later still.
  window.addEventListener("beforeunload", () => {
    const isWriting = phone.field.target === notes.targetFor(notes.element);
    const place: Place = { front: phone.front, note: isWriting ? notes.state() : undefined };
    sessionStorage.setItem(PLACE_KEY, JSON.stringify(place));
  });
}
