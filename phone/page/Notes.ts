import { flushSync } from "react-dom";
import type { TextRange, TextState } from "../core/HostField";
import type { Phone } from "../core/Phone";
import { DomTextField } from "./DomTextField";

const NOTES_STORAGE_KEY = "phone-notes";

/** The notes app: the field that people try the keyboard in. */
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

  /** The host app's id can change; a field of another app is another target. */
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

  /** Opens the notes with the field in use. */
  open(): HTMLTextAreaElement {
    // Drawn at once: a field that is not shown yet takes no focus.
    flushSync(() => this.phone.show("notes"));
    this.element.focus();
    return this.element;
  }

  /** As if a person had written the text, with the field in use. */
  setText(text: string, start = text.length, end = start): void {
    const element = this.open();
    const current = this.getState();
    // A change that was announced is waited for.
    if (text === current.text && start === current.selectionStart && end === current.selectionEnd)
      return;
    this.phone.hostField.hostWillChange();
    element.value = text;
    element.setSelectionRange(start, end);
    element.dispatchEvent(new Event("input", { bubbles: true }));
  }
}
