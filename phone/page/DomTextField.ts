import { MAIN_APP_ID } from "../contract";
import { isInsideSurrogatePair } from "../core/characterBoundaries";
import type { TextField, TextRange, TextState } from "../core/HostField";
import type { Phone } from "../core/Phone";

export type TextElement = HTMLInputElement | HTMLTextAreaElement;

const RETURN_KEY_TYPES = ["return", "none", "go", "search", "send", "next", "done", "previous"];
const KEYBOARD_TYPES: Record<string, number> = {
  "number-pad": 1,
  "decimal-pad": 2,
  numeric: 3,
  "email-address": 4,
  "phone-pad": 5,
  url: 6,
  "visible-password": 7,
};

/** Lets the keyboard edit a DOM text field in the simulator's page or in the main app's iframe. */
export class DomTextField implements TextField {
  constructor(
    readonly element: TextElement,
    readonly appId: string,
    private readonly getInputTypes?: () => { returnType: number; keyboardType: number },
    private readonly onComposingChange?: (range: TextRange | null) => void,
  ) {}

  get multiline(): boolean {
    return this.element.tagName === "TEXTAREA";
  }

  get keyboardType(): number {
    if (this.getInputTypes) return this.getInputTypes().keyboardType;
    if (this.element.type === "password") return 7;
    return KEYBOARD_TYPES[this.element.dataset.keyboardType ?? ""] ?? 0;
  }

  get returnType(): number {
    if (this.getInputTypes) return this.getInputTypes().returnType;
    const typeIndex = RETURN_KEY_TYPES.indexOf(this.element.dataset.returnKeyType ?? "");
    return typeIndex >= 0 ? typeIndex : this.multiline ? 0 : 6;
  }

  getState(): TextState {
    const { value, selectionStart, selectionEnd } = this.element;
    return {
      text: value,
      selectionStart: selectionStart ?? value.length,
      selectionEnd: selectionEnd ?? value.length,
    };
  }

  replace(start: number, end: number, text: string): void {
    const { element } = this;
    const availableLength =
      element.maxLength < 0 ? text.length : element.maxLength - element.value.length + end - start;
    const maxLength = Math.max(0, availableLength);
    const fittingText = text.slice(
      0,
      isInsideSurrogatePair(text, maxLength) ? maxLength - 1 : maxLength,
    );
    element.setRangeText(fittingText, start, end, "end");
    const caret = start + fittingText.length;
    const insertedValue = element.value;
    // React detects the change only through this event.
    element.dispatchEvent(new Event("input", { bubbles: true }));
    // If the app has modified the text again, for example capitalized it, the browser has moved the
    // caret to the end. Restore the caret.
    if (element.value !== insertedValue) element.setSelectionRange(caret, caret);
  }

  select(start: number, end: number): void {
    this.element.setSelectionRange(start, end);
  }

  submit(): void {
    const returnKeyType = RETURN_KEY_TYPES[this.returnType];
    if (returnKeyType === "next" || returnKeyType === "previous") {
      const fields = [
        ...this.element.ownerDocument.querySelectorAll<TextElement>(TEXT_FIELD_SELECTOR),
      ];
      fields[fields.indexOf(this.element) + (returnKeyType === "next" ? 1 : -1)]?.focus();
      return;
    }
    const enterKey = { key: "Enter", code: "Enter", bubbles: true, cancelable: true };
    this.element.dispatchEvent(new KeyboardEvent("keydown", enterKey));
    if (returnKeyType === "done") this.element.blur();
  }

  showComposingText(range: TextRange | null): void {
    this.onComposingChange?.(range);
  }
}

const TEXT_FIELD_SELECTOR =
  "textarea, input:not([type=checkbox]):not([type=radio]):not([type=button])";

const isTextElement = (node: EventTarget | null): node is TextElement =>
  (node as Element | null)?.matches?.(TEXT_FIELD_SELECTOR) ?? false;

/** Refocuses the phone's text field after a click in the settings drawer. */
export function restoreFieldFocus(phone: Phone): void {
  (phone.hostField.textField as DomTextField | null)?.element.focus();
}

/**
 * Opens the keyboard when a text field in this document gets the focus, and closes it when the
 * field loses the focus. Reports text changes that the keyboard has not made.
 */
export function watchTextFields(
  phone: Phone,
  appDocument: Document,
  createTextField = (element: TextElement) => new DomTextField(element, MAIN_APP_ID),
): void {
  const textFields = new WeakMap<TextElement, DomTextField>();
  const getTextField = (element: TextElement): DomTextField => {
    const textField = textFields.get(element) ?? createTextField(element);
    textFields.set(element, textField);
    return textField;
  };
  appDocument.addEventListener("focusin", ({ target }) => {
    if (isTextElement(target)) phone.focusField(getTextField(target));
  });
  appDocument.addEventListener("focusout", ({ target }) => {
    if (!isTextElement(target)) return;
    setTimeout(() => {
      const { activeElement } = appDocument;
      // Keep the keyboard open if the whole browser window has lost the focus, or if the user
      // clicks in the settings drawer, for example to simulate a phone call while typing.
      if (activeElement === target || activeElement?.closest(".drawer")) return;
      phone.blurField(getTextField(target));
    });
  });
  appDocument.addEventListener("beforeinput", ({ target }) => {
    if (isTextElement(target)) phone.hostField.onHostTextWillChange();
  });
  for (const event of ["input", "selectionchange"]) {
    appDocument.addEventListener(event, () => {
      const element = (phone.hostField.textField as DomTextField | null)?.element;
      if (element?.ownerDocument === appDocument) phone.hostField.onHostTextDidChange();
    });
  }
}
