import type { HostInputContext } from "../../src/foundation/native/KeyboardServiceModule";
import type { Emit } from "../contract";
import type { Clock } from "./clock";
import type { Settings } from "./Settings";
import { deletionStart, isInsidePair } from "./textUnits";

export interface TextState {
  text: string;
  start: number;
  end: number;
}

/** One text field of some app: in the page an element, in tests plain text. */
export interface TextTarget {
  readonly appId: string;
  readonly keyboardType: number;
  readonly returnType: number;
  readonly multiline: boolean;
  read(): TextState;
  /** Leaves the caret behind the new text. */
  replace(start: number, end: number, text: string): void;
  select(start: number, end: number): void;
  /** What the return key does where it makes no line break. */
  submit(): void;
  /** The range to show underlined while a word is composed. */
  showComposing?(range: Range | null): void;
}

export interface Range {
  start: number;
  end: number;
}

const PASSWORD = 7;

/**
 * The text field with the focus, as the input method sees it: edits take effect
 * at once, reads give what the host last reported.
 */
export class HostField {
  #target: TextTarget | null = null;
  /** The last field with the focus, if it is or was a password field: users make passwords visible. */
  #passwordField: TextTarget | null = null;
  #composing: Range | null = null;
  #reported: TextState = { text: "", start: 0, end: 0 };
  /** What the field holds, as far as a report of it was sent or is on its way. */
  #latest: TextState = this.#reported;
  #editing = false;
  /** The keyboard has heard of the field. */
  #isKnown = true;
  /** What the host is still to tell of this field, the oldest first. */
  #coming: TextState[] = [];

  constructor(
    private readonly settings: Settings,
    private readonly clock: Clock,
    private readonly emit: Emit,
    /** Runs it when the keyboard has heard all that it was told before. */
    private readonly whenHeard: (run: () => void) => void,
  ) {}

  get target(): TextTarget | null {
    return this.#target;
  }

  attach(target: TextTarget): void {
    this.detach();
    this.#target = target;
    this.#passwordField = this.#findType(target) === PASSWORD ? target : null;
    this.whenHeard(() => {
      this.#isKnown ||= this.#target === target;
    });
    this.#reported = target.read();
    this.#latest = this.#reported;
  }

  detach(): void {
    this.#setComposing(null);
    this.#coming = [];
    this.#isKnown = this.#target === null && this.#isKnown;
    this.#target = null;
  }

  /** The host is about to change its text itself. */
  hostWillChange(): void {
    if (!this.#editing && this.#target) this.emit("onTextWillChange", this.context());
  }

  /** The host changed its text or moved its caret itself. */
  hostDidChange(): void {
    if (this.#editing || !this.#target) return;
    const now = this.#target.read();
    const last = this.#latest;
    if (now.text === last.text && now.start === last.start && now.end === last.end) return;
    if (this.#composing && now.text !== last.text) this.#setComposing(null);
    this.#report();
  }

  context(): HostInputContext {
    this.#focused();
    // An app that empties its field after sending says nothing of it.
    this.hostDidChange();
    return this.#describe(this.#reported);
  }

  #describe({ text, start, end }: TextState): HostInputContext {
    const target = this.#focused();
    const keyboardType = this.#findType(target);
    const hidden = keyboardType === PASSWORD;
    const size = this.settings.now.textWindow;
    let from = Math.max(0, start - size);
    if (isInsidePair(text, from)) from++;
    let to = Math.min(text.length, end + size);
    if (isInsidePair(text, to)) to--;
    return {
      hostAppBundleId: target.appId,
      keyboardType,
      returnType: target.returnType,
      textBeforeCursor: hidden ? "" : text.slice(from, start),
      selectedText: hidden ? "" : text.slice(start, end),
      textAfterCursor: hidden ? "" : text.slice(end, to),
    };
  }

  #findType(target: TextTarget): number {
    if (target.keyboardType === PASSWORD) this.#passwordField = target;
    return target === this.#passwordField ? PASSWORD : target.keyboardType;
  }

  hasText(): boolean {
    this.#focused();
    this.hostDidChange();
    return this.#reported.text !== "";
  }

  insertText(text: string): void {
    this.#edit("text", () => {
      const { start, end } = this.#composing ?? this.#selection();
      this.#setComposing(null);
      this.#replace(start, end, text);
    });
  }

  deleteBackward(count: number): void {
    this.#edit("backspace", () => {
      if (count <= 0) return;
      const { start, end } = this.#selection();
      const { text } = this.#focused().read();
      // The first press takes the selection, if there is one.
      const from = deletionStart(text, start, start === end ? count : count - 1);
      if (from < end) this.#replace(from, end, "");
    });
  }

  moveCaret(offset: number): void {
    const target = this.#written();
    const { text, end } = target.read();
    const position = Math.min(text.length, Math.max(0, end + offset));
    this.#quietly(() => target.select(position, position));
    this.#report();
  }

  setComposingText(text: string, caret: number, selected: number): void {
    this.#edit("markedText", () => {
      const { start, end } = this.#composing ?? this.#selection();
      const after = this.#focused().read().text.length - end;
      this.#setComposing(null);
      this.#replace(start, end, text);
      // A field may take less than all of it, and put the caret elsewhere.
      const written = this.#focused().read().text.length - after;
      if (written <= start) return;
      this.#setComposing({ start, end: written });
      const place = (at: number) => Math.min(start + at, written);
      this.#focused().select(place(caret), place(caret + selected));
    });
  }

  endComposing(): void {
    this.#written();
    this.#setComposing(null);
  }

  performReturn(): void {
    const target = this.#written();
    if (target.multiline && target.returnType === 0) {
      this.#edit("primary", () => {
        const { start, end } = this.#composing ?? this.#selection();
        this.#setComposing(null);
        this.#replace(start, end, "\n");
      });
      return;
    }
    this.#setComposing(null);
    this.emit("onKeyboardAction", { action: "primary" });
    target.submit();
  }

  #edit(action: string, change: () => void): void {
    this.#written();
    this.emit("onTextWillChange", this.context());
    this.#quietly(change);
    this.emit("onKeyboardAction", { action });
    this.#report();
  }

  /** The page's own events about an edit made here must not count as the host's. */
  #quietly(change: () => void): void {
    this.#editing = true;
    try {
      change();
    } finally {
      this.#editing = false;
    }
  }

  #replace(start: number, end: number, text: string): void {
    const length = end - start;
    this.#focused().replace(start, end, text);
    const composing = this.#composing;
    if (!composing) return;
    // A deletion inside or before the composing text moves its borders along.
    const border = (at: number) => (at >= end ? at - length + text.length : Math.min(at, start));
    const moved = { start: border(composing.start), end: border(composing.end) };
    this.#setComposing(moved.start < moved.end ? moved : null);
  }

  /** The selection, moved behind a character whose halves it would divide. */
  #selection(): Range {
    const { text, start, end } = this.#focused().read();
    const last = isInsidePair(text, end) ? end + 1 : end;
    if (start === end) return { start: last, end: last };
    return { start: isInsidePair(text, start) ? start - 1 : start, end: last };
  }

  #setComposing(range: Range | null): void {
    if (this.#composing === range) return;
    this.#composing = range;
    this.#target?.showComposing?.(range);
  }

  #report(): void {
    const state = this.#focused().read();
    this.#latest = state;
    const delay = this.settings.now.reportDelay;
    const coming = this.#coming;
    if (delay === 0 && coming.length === 0) {
      this.#reported = state;
      // In a later task, so that the answer of the edit itself comes first.
      this.clock.later(() => this.#tell(state, coming));
      return;
    }
    coming.push(state);
    this.clock.after(delay, () => {
      // The oldest, whichever timer comes first: no report overtakes another.
      const next = coming.shift();
      if (!next || coming !== this.#coming) return;
      this.#reported = next;
      this.#tell(next, coming);
    });
  }

  /** A report that comes after the focus has moved on belongs to nobody. */
  #tell(state: TextState, coming: readonly TextState[]): void {
    if (coming === this.#coming && this.#target) {
      this.emit("onTextDidChange", this.#describe(state));
    }
  }

  /** What was meant for the field before must not fall into this one. */
  #written(): TextTarget {
    if (!this.#isKnown) throw new Error("The field written in has lost the focus.");
    return this.#focused();
  }

  #focused(): TextTarget {
    if (!this.#target) throw new Error("No text field has the focus.");
    return this.#target;
  }
}
