import { MAIN_APP_ID } from "../contract";
import type { Range, TextState, TextTarget } from "../core/HostField";
import type { Phone } from "../core/Phone";
import { isInsidePair } from "../core/textUnits";

export type TextElement = HTMLInputElement | HTMLTextAreaElement;

const RETURN_TYPES = ["return", "none", "go", "search", "send", "next", "done", "previous"];
const KEYBOARD_TYPES: Record<string, number> = {
  "number-pad": 1,
  "decimal-pad": 2,
  numeric: 3,
  "email-address": 4,
  "phone-pad": 5,
  url: 6,
  "visible-password": 7,
};

/** A text element of the page or of the main app's frame, written in by the keyboard. */
export class DomTarget implements TextTarget {
  constructor(
    readonly element: TextElement,
    readonly appId: string,
    private readonly settings?: () => { returnType: number; keyboardType: number },
    private readonly onComposing?: (range: Range | null) => void,
  ) {}

  get multiline(): boolean {
    return this.element.tagName === "TEXTAREA";
  }

  get keyboardType(): number {
    if (this.settings) return this.settings().keyboardType;
    if (this.element.type === "password") return 7;
    return KEYBOARD_TYPES[this.element.dataset.keyboardType ?? ""] ?? 0;
  }

  get returnType(): number {
    if (this.settings) return this.settings().returnType;
    const named = RETURN_TYPES.indexOf(this.element.dataset.returnKeyType ?? "");
    return named >= 0 ? named : this.multiline ? 0 : 6;
  }

  read(): TextState {
    const { value, selectionStart, selectionEnd } = this.element;
    return {
      text: value,
      start: selectionStart ?? value.length,
      end: selectionEnd ?? value.length,
    };
  }

  replace(start: number, end: number, text: string): void {
    const { element } = this;
    const room =
      element.maxLength < 0 ? text.length : element.maxLength - element.value.length + end - start;
    const cut = Math.max(0, room);
    const fitting = text.slice(0, isInsidePair(text, cut) ? cut - 1 : cut);
    element.setRangeText(fitting, start, end, "end");
    const caret = start + fitting.length;
    const written = element.value;
    // React learns of a change only from this event.
    element.dispatchEvent(new Event("input", { bubbles: true }));
    // An app that rewrites its text (capitals, say) sends the caret to the end.
    if (element.value !== written) element.setSelectionRange(caret, caret);
  }

  select(start: number, end: number): void {
    this.element.setSelectionRange(start, end);
  }

  submit(): void {
    const type = RETURN_TYPES[this.returnType];
    if (type === "next" || type === "previous") {
      const fields = [...this.element.ownerDocument.querySelectorAll<TextElement>(TEXT_FIELDS)];
      fields[fields.indexOf(this.element) + (type === "next" ? 1 : -1)]?.focus();
      return;
    }
    const enter = { key: "Enter", code: "Enter", bubbles: true, cancelable: true };
    this.element.dispatchEvent(new KeyboardEvent("keydown", enter));
    if (type === "done") this.element.blur();
  }

  showComposing(range: Range | null): void {
    this.onComposing?.(range);
  }
}

const TEXT_FIELDS = "textarea, input:not([type=checkbox]):not([type=radio]):not([type=button])";

const isTextElement = (node: EventTarget | null): node is TextElement =>
  (node as Element | null)?.matches?.(TEXT_FIELDS) ?? false;

/** Back from the drawer to the field that is written in. */
export function focusAgain(phone: Phone): void {
  (phone.field.target as DomTarget | null)?.element.focus();
}

/** Brings the keyboard up for the text fields of an app's document, and tells it what the app does there. */
export function watchFields(
  phone: Phone,
  page: Document,
  targetFor = (element: TextElement) => new DomTarget(element, MAIN_APP_ID),
): void {
  const targets = new WeakMap<TextElement, DomTarget>();
  const known = (element: TextElement): DomTarget => {
    const target = targets.get(element) ?? targetFor(element);
    targets.set(element, target);
    return target;
  };
  page.addEventListener("focusin", ({ target }) => {
    if (isTextElement(target)) phone.focusField(known(target));
  });
  page.addEventListener("focusout", ({ target }) => {
    if (!isTextElement(target)) return;
    setTimeout(() => {
      const { activeElement } = page;
      // When the whole browser window loses the focus, the field stays the active element.
      // The drawer is no part of the phone: a call can come while somebody writes.
      if (activeElement === target || activeElement?.closest(".drawer")) return;
      phone.blurField(known(target));
    });
  });
  page.addEventListener("beforeinput", ({ target }) => {
    if (isTextElement(target)) phone.field.hostWillChange();
  });
  for (const event of ["input", "selectionchange"]) {
    page.addEventListener(event, () => {
      const element = (phone.field.target as DomTarget | null)?.element;
      if (element?.ownerDocument === page) phone.field.hostDidChange();
    });
  }
}
