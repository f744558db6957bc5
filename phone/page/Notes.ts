import { flushSync } from "react-dom";
import type { Range, TextState } from "../core/HostField";
import type { Phone } from "../core/Phone";
import { DomTarget } from "./DomTarget";

const TEXT_KEY = "phone-notes";

/** The notes app: the field that people try the keyboard in. */
export class Notes {
  #target: DomTarget | null = null;
  onComposing: (range: Range | null) => void = () => {};

  constructor(private readonly phone: Phone) {}

  get savedText(): string {
    return localStorage.getItem(TEXT_KEY) ?? "";
  }

  save(text: string): void {
    localStorage.setItem(TEXT_KEY, text);
  }

  /** The host app's id can change; a field of another app is another target. */
  targetFor(element: HTMLTextAreaElement): DomTarget {
    const { bundleId } = this.phone.settings.now.host;
    if (this.#target?.element !== element || this.#target.appId !== bundleId) {
      this.#target = new DomTarget(
        element,
        bundleId,
        () => this.phone.settings.now.host,
        (range) => this.onComposing(range),
      );
    }
    return this.#target;
  }

  get element(): HTMLTextAreaElement {
    return document.querySelector(".notes textarea") as HTMLTextAreaElement;
  }

  state(): { text: string; selectionStart: number; selectionEnd: number } {
    const { text, start, end }: TextState = this.targetFor(this.element).read();
    return { text, selectionStart: start, selectionEnd: end };
  }

  /** Opens the notes with the field in use. */
  open(): HTMLTextAreaElement {
    // Drawn at once: a field that is not shown yet takes no focus.
    flushSync(() => this.phone.show("notes"));
    this.element.focus();
    return this.element;
  }

  /** As if a person had written the text, with the field in use. */
  set(text: string, start = text.length, end = start): void {
    const element = this.open();
    const now = this.state();
    // A change that was announced is waited for.
    if (text === now.text && start === now.selectionStart && end === now.selectionEnd) return;
    this.phone.field.hostWillChange();
    element.value = text;
    element.setSelectionRange(start, end);
    element.dispatchEvent(new Event("input", { bubbles: true }));
  }
}
