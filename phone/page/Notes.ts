import { flushSync } from "react-dom";
import type { TextRange, TextState } from "../core/HostField";
import type { Phone } from "../core/Phone";
import { DomTextField } from "./DomTextField";

const NOTES_STORAGE_KEY = "phone-notes";

/** The Notes app, in which the user can try the keyboard. */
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
   * Returns the app's text field. The settings can change the ID of the host app. After that, the
   * field counts as a different one.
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
    // Render at once, because a hidden text field cannot get the focus.
    flushSync(() => this.phone.show("notes"));
    this.element.focus();
    return this.element;
  }

  /** Changes the text as if the user had written it, and focuses the text field. */
  setText(text: string, start = text.length, end = start): void {
    const element = this.open();
    const current = this.getState();
    // Announce only real changes, because the keyboard waits for the report of an announced change.
    if (text === current.text && start === current.selectionStart && end === current.selectionEnd)
      return;
    this.phone.hostField.hostWillChange();
    element.value = text;
    element.setSelectionRange(start, end);
    element.dispatchEvent(new Event("input", { bubbles: true }));
  }
}
