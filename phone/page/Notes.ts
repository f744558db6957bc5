import { flushSync } from "react-dom";
import type { TextRange, TextState } from "../core/HostField";
import type { Phone } from "../core/Phone";
import { DomTextField } from "./DomTextField";

const NOTES_STORAGE_KEY = "phone-notes";

/** The Notes app, in which the user can try out the keyboard. */
export class Notes {
  #textField: DomTextField | null = null;
  onComposingChange: (range: TextRange | null) => void = () => {};

  constructor(private readonly phone: Phone) {}

  get savedText(): string {
    return localStorage.getItem(NOTES_STORAGE_KEY) ?? "";
  }

  saveText(text: string): void {
    localStorage.setItem(NOTES_STORAGE_KEY, text);
  }

  /**
   * Returns the app's text field. If the host app's ID has been changed in the simulator's
   * settings, creates a new `DomTextField`, so that the keyboard treats it as a different field.
   */
  getTextField(element: HTMLTextAreaElement): DomTextField {
    const { bundleId } = this.phone.settings.current.host;
    if (this.#textField?.element !== element || this.#textField.appId !== bundleId) {
      this.#textField = new DomTextField(
        element,
        bundleId,
        () => this.phone.settings.current.host,
        (range) => this.onComposingChange(range),
      );
    }
    return this.#textField;
  }

  get element(): HTMLTextAreaElement {
    return document.querySelector(".notes textarea") as HTMLTextAreaElement;
  }

  getState(): TextState {
    return this.getTextField(this.element).getState();
  }

  /** Opens the app and focuses its text field. */
  open(): HTMLTextAreaElement {
    // Render synchronously, because a hidden text field can't get the focus.
    flushSync(() => this.phone.showApp("notes"));
    this.element.focus();
    return this.element;
  }

  /** Changes the text without the keyboard, and focuses the text field. */
  setText(text: string, start = text.length, end = start): void {
    const element = this.open();
    const current = this.getState();
    // Return early if nothing changes. Otherwise, `onHostTextWillChange` would leave the keyboard
    // waiting for a report.
    if (text === current.text && start === current.selectionStart && end === current.selectionEnd)
      return;
    this.phone.hostField.onHostTextWillChange();
    element.value = text;
    element.setSelectionRange(start, end);
    element.dispatchEvent(new Event("input", { bubbles: true }));
  }
}
