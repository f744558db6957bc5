import type { HostInputContext } from "../../src/foundation/native/KeyboardServiceModule";
import type { Emit } from "../contract";
import { findDeletionStart, isInsideSurrogatePair } from "./characterBoundaries";
import type { Clock } from "./clock";
import type { SettingsStore } from "./SettingsStore";

export interface TextState {
  text: string;
  selectionStart: number;
  selectionEnd: number;
}

/** A host app's text field: a DOM element in the browser, or a `FakeTextField` in Node tests. */
export interface TextField {
  readonly appId: string;
  readonly keyboardType: number;
  readonly returnType: number;
  readonly multiline: boolean;
  getState(): TextState;
  /** Replaces a range of the text and places the caret after the new text. */
  replace(start: number, end: number, text: string): void;
  select(start: number, end: number): void;
  /** Performs the Return key's action, such as "search" or "next". Not called for line breaks. */
  submit(): void;
  /** Underlines the composing text. Null removes the underline. */
  showComposingText?(range: TextRange | null): void;
}

export interface TextRange {
  start: number;
  end: number;
}

const PASSWORD_KEYBOARD_TYPE = 7;

/**
 * The focused text field as the keyboard sees it. Edits take effect immediately, but reads return
 * the state that the host app last reported.
 */
export class HostField {
  #textField: TextField | null = null;
  /**
   * The last focused field, if it is a password field. The keyboard still treats it as one after
   * the user has made the password visible.
   */
  #passwordField: TextField | null = null;
  #composingRange: TextRange | null = null;
  #reportedState: TextState = { text: "", selectionStart: 0, selectionEnd: 0 };
  /** The latest known state of the text field. The host app may not have reported it yet. */
  #latestState: TextState = this.#reportedState;
  #isEditing = false;
  /**
   * False after a field has lost the focus, until the keyboard has been notified of the next field.
   */
  #isKnownToKeyboard = true;
  /** States of the current field that the host app has not reported yet, oldest first. */
  #pendingReports: TextState[] = [];

  constructor(
    private readonly settings: SettingsStore,
    private readonly clock: Clock,
    private readonly emit: Emit,
    /** Calls `callback` after the keyboard has received all events sent so far. */
    private readonly afterDelivery: (callback: () => void) => void,
  ) {}

  get textField(): TextField | null {
    return this.#textField;
  }

  attachTextField(textField: TextField): void {
    this.detachTextField();
    this.#textField = textField;
    this.#passwordField =
      this.#getKeyboardType(textField) === PASSWORD_KEYBOARD_TYPE ? textField : null;
    this.afterDelivery(() => {
      this.#isKnownToKeyboard ||= this.#textField === textField;
    });
    this.#reportedState = textField.getState();
    this.#latestState = this.#reportedState;
  }

  detachTextField(): void {
    this.#setComposingRange(null);
    this.#pendingReports = [];
    this.#isKnownToKeyboard = this.#textField === null && this.#isKnownToKeyboard;
    this.#textField = null;
  }

  /**
   * Called before the user changes the text without the keyboard. Changes by the host app itself
   * may skip this call.
   */
  onHostTextWillChange(): void {
    if (!this.#isEditing && this.#textField) this.emit("onTextWillChange", this.getInputContext());
  }

  /**
   * Reports a change of the text or the selection to the keyboard. Ignores changes made by the
   * keyboard.
   */
  onHostTextDidChange(): void {
    if (this.#isEditing || !this.#textField) return;
    const current = this.#textField.getState();
    const latest = this.#latestState;
    if (
      current.text === latest.text &&
      current.selectionStart === latest.selectionStart &&
      current.selectionEnd === latest.selectionEnd
    )
      return;
    if (this.#composingRange && current.text !== latest.text) this.#setComposingRange(null);
    this.#scheduleTextChangeReport();
  }

  getInputContext(): HostInputContext {
    this.#requireTextField();
    // Check for unreported changes, because host apps can clear the field without an event, for
    // example after sending a message.
    this.onHostTextDidChange();
    return this.#createInputContext(this.#reportedState);
  }

  #createInputContext({ text, selectionStart, selectionEnd }: TextState): HostInputContext {
    const textField = this.#requireTextField();
    const keyboardType = this.#getKeyboardType(textField);
    const isPassword = keyboardType === PASSWORD_KEYBOARD_TYPE;
    const windowSize = this.settings.current.textWindow;
    let windowStart = Math.max(0, selectionStart - windowSize);
    if (isInsideSurrogatePair(text, windowStart)) windowStart++;
    let windowEnd = Math.min(text.length, selectionEnd + windowSize);
    if (isInsideSurrogatePair(text, windowEnd)) windowEnd--;
    return {
      hostAppBundleId: textField.appId,
      keyboardType,
      returnType: textField.returnType,
      textBeforeCursor: isPassword ? "" : text.slice(windowStart, selectionStart),
      selectedText: isPassword ? "" : text.slice(selectionStart, selectionEnd),
      textAfterCursor: isPassword ? "" : text.slice(selectionEnd, windowEnd),
    };
  }

  #getKeyboardType(target: TextField): number {
    if (target.keyboardType === PASSWORD_KEYBOARD_TYPE) this.#passwordField = target;
    return target === this.#passwordField ? PASSWORD_KEYBOARD_TYPE : target.keyboardType;
  }

  hasText(): boolean {
    this.#requireTextField();
    this.onHostTextDidChange();
    return this.#reportedState.text !== "";
  }

  insertText(text: string): void {
    this.#performEdit("text", () => {
      const { start, end } = this.#composingRange ?? this.#getSelection();
      this.#setComposingRange(null);
      this.#replaceText(start, end, text);
    });
  }

  deleteBackward(count: number): void {
    this.#performEdit("backspace", () => {
      if (count <= 0) return;
      const { start, end } = this.#getSelection();
      const { text } = this.#requireTextField().getState();
      // If there is a selection, the first backspace deletes only the selection.
      const deletionStart = findDeletionStart(text, start, start === end ? count : count - 1);
      if (deletionStart < end) this.#replaceText(deletionStart, end, "");
    });
  }

  moveCaret(offset: number): void {
    const textField = this.#requireTextFieldKnownToKeyboard();
    const { text, selectionEnd } = textField.getState();
    const position = Math.min(text.length, Math.max(0, selectionEnd + offset));
    this.#withoutHostEvents(() => textField.select(position, position));
    this.#scheduleTextChangeReport();
  }

  setComposingText(text: string, caretOffset: number, selectionLength: number): void {
    this.#performEdit("markedText", () => {
      const { start, end } = this.#composingRange ?? this.#getSelection();
      const lengthAfter = this.#requireTextField().getState().text.length - end;
      this.#setComposingRange(null);
      this.#replaceText(start, end, text);
      // Measure how much text was inserted, because the field may have accepted only part of it.
      const composingEnd = this.#requireTextField().getState().text.length - lengthAfter;
      if (composingEnd <= start) return;
      this.#setComposingRange({ start, end: composingEnd });
      const toFieldPosition = (offset: number) => Math.min(start + offset, composingEnd);
      this.#requireTextField().select(
        toFieldPosition(caretOffset),
        toFieldPosition(caretOffset + selectionLength),
      );
    });
  }

  finishComposing(): void {
    this.#requireTextFieldKnownToKeyboard();
    this.#setComposingRange(null);
  }

  performReturn(): void {
    const textField = this.#requireTextFieldKnownToKeyboard();
    if (textField.multiline && textField.returnType === 0) {
      this.#performEdit("primary", () => {
        const { start, end } = this.#composingRange ?? this.#getSelection();
        this.#setComposingRange(null);
        this.#replaceText(start, end, "\n");
      });
      return;
    }
    this.#setComposingRange(null);
    this.emit("onKeyboardAction", { action: "primary" });
    textField.submit();
  }

  #performEdit(action: string, applyEdit: () => void): void {
    this.#requireTextFieldKnownToKeyboard();
    this.emit("onTextWillChange", this.getInputContext());
    this.#withoutHostEvents(applyEdit);
    this.emit("onKeyboardAction", { action });
    this.#scheduleTextChangeReport();
  }

  /**
   * Applies an edit and ignores the resulting DOM events. Otherwise, they would count as changes by
   * the host app.
   */
  #withoutHostEvents(applyEdit: () => void): void {
    this.#isEditing = true;
    try {
      applyEdit();
    } finally {
      this.#isEditing = false;
    }
  }

  #replaceText(start: number, end: number, text: string): void {
    const replacedLength = end - start;
    this.#requireTextField().replace(start, end, text);
    const composingRange = this.#composingRange;
    if (!composingRange) return;
    // If the edit changed text before or inside the composing text, adjust the range of the
    // composing text.
    const moveBoundary = (position: number) =>
      position >= end ? position - replacedLength + text.length : Math.min(position, start);
    const movedRange = {
      start: moveBoundary(composingRange.start),
      end: moveBoundary(composingRange.end),
    };
    this.#setComposingRange(movedRange.start < movedRange.end ? movedRange : null);
  }

  /**
   * Returns the selection, extended if it would split a surrogate pair. A caret inside a surrogate
   * pair is moved after the pair.
   */
  #getSelection(): TextRange {
    const { text, selectionStart, selectionEnd } = this.#requireTextField().getState();
    const adjustedEnd = isInsideSurrogatePair(text, selectionEnd) ? selectionEnd + 1 : selectionEnd;
    if (selectionStart === selectionEnd) return { start: adjustedEnd, end: adjustedEnd };
    return {
      start: isInsideSurrogatePair(text, selectionStart) ? selectionStart - 1 : selectionStart,
      end: adjustedEnd,
    };
  }

  #setComposingRange(range: TextRange | null): void {
    if (this.#composingRange === range) return;
    this.#composingRange = range;
    this.#textField?.showComposingText?.(range);
  }

  #scheduleTextChangeReport(): void {
    const state = this.#requireTextField().getState();
    this.#latestState = state;
    const delay = this.settings.current.reportDelay;
    const pendingReports = this.#pendingReports;
    if (delay === 0 && pendingReports.length === 0) {
      this.#reportedState = state;
      // Send the event in a later task, so that the keyboard's call resolves first.
      this.clock.defer(() => this.#emitTextChangeReport(state, pendingReports));
      return;
    }
    pendingReports.push(state);
    this.clock.runAfter(delay, () => {
      // Always send the oldest report, regardless of which timer fires first, to keep the reports
      // in order.
      const nextReport = pendingReports.shift();
      if (!nextReport || pendingReports !== this.#pendingReports) return;
      this.#reportedState = nextReport;
      this.#emitTextChangeReport(nextReport, pendingReports);
    });
  }

  /** Sends a report, unless the field has lost the focus since the change. */
  #emitTextChangeReport(state: TextState, pendingReports: readonly TextState[]): void {
    if (pendingReports === this.#pendingReports && this.#textField) {
      this.emit("onTextDidChange", this.#createInputContext(state));
    }
  }

  /**
   * Returns the focused field for an edit. Throws if the keyboard has not been notified of this
   * field yet, because the edit was intended for the previous field.
   */
  #requireTextFieldKnownToKeyboard(): TextField {
    if (!this.#isKnownToKeyboard)
      throw new Error("The text field for this edit has lost the focus.");
    return this.#requireTextField();
  }

  #requireTextField(): TextField {
    if (!this.#textField) throw new Error("No text field has the focus.");
    return this.#textField;
  }
}
