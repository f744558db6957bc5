import { commonPrefixLength } from "../../foundation/text/commonPrefixLength";
import type { ContextSnapshot } from "../host/contextSnapshot";
import { keyboardInputService } from "../host/keyboardInputService";
import { MAX_HOST_DELAY_MS } from "../host/PendingChanges";

/** Hosts that show their text show at least so much of it. */
const SHORTEST_WINDOW = 8;

interface State {
  /** Before the caret. */
  text: string;
  /** What was typed for it. */
  input: string;
  /** The field was full, and has only the beginning. */
  isCut?: true;
}

const NOTHING: State = { text: "", input: "" };

/**
 * What is being composed, or was chosen last, stands before the caret. A tap
 * elsewhere or the host itself may part the two. Each field has its own, and a new
 * one once somebody has deleted beside it.
 */
export class ComposingTextTracker {
  #now = NOTHING;
  /** What the host is still to show, the oldest first. */
  #coming: State[] = [];
  /** As the host has shown it last, and what stood around it then. */
  #shown = NOTHING;
  #place: ContextSnapshot | null = null;
  #latest: ContextSnapshot | null = null;
  /** The input that has gone with all of the field's text. */
  #taken = "";

  /** What the host is still to tell of the changes before it says nothing of this text. */
  constructor(private readonly changesBefore = 0) {}

  /** "" while there is nothing to watch over. What was written last the host still shows, as plain text. */
  expect(text: string, input = "", written = ""): void {
    if (!text && !this.#now.text) return;
    this.#now = { text, input };
    this.#coming.push(text ? this.#now : { text: written, input });
    this.#taken = sameBeginning(this.#taken, input);
  }

  /** It is taken out, to be written anew at once. */
  expectGap(): void {
    this.#coming.push({ text: "", input: this.#now.input });
  }

  /**
   * An app has taken all of its text, and with it the beginning of a word that was
   * written on: the rest of its input, once. Null when there is none to part.
   */
  takeRest(): string | null {
    const taken = this.#taken;
    this.#taken = "";
    return taken ? this.#now.input.slice(taken.length) : null;
  }

  /**
   * What the host shows: the own text, also as it was a moment ago; a field from which an
   * app has taken the beginning of the word; or something else. Hosts tell late, but one
   * thing after the other: what they are still to show was typed afterwards.
   */
  checkReport(context: ContextSnapshot): "own" | "taken" | "other" {
    this.#latest = context;
    if (keyboardInputService.changes.reportedCount <= this.changesBefore) return "other";
    const isEmpty = context.fullText === "";
    const place = this.#coming.findIndex(
      ({ text }) => (text || isEmpty) && isBeforeCaret(text, context),
    );
    this.#shown = this.#coming.splice(0, place + 1).at(-1) ?? this.#shown;
    if (place >= 0) {
      this.#place = context;
      return "own";
    }
    if (!isEmpty) return "other";
    const inputs = this.#coming.map(({ input }) => input);
    this.#taken ||= inputs.reduce(sameBeginning, this.#shown.input);
    this.#shown = NOTHING;
    this.#place = null;
    return this.#taken ? "taken" : "other";
  }

  /**
   * What the host has done of its own, once it has told of all the keyboard's changes:
   * parted the two, kept only the beginning, or changed the text beside them. The same
   * word may stand elsewhere, but not between the same texts. Some hosts never tell their text.
   */
  async findHostChange(
    context: ContextSnapshot,
  ): Promise<"parted" | "cut" | "hidden" | "beside" | null> {
    const isUnseen = context.fullText === "" && keyboardInputService.changes.wasExpected;
    const isToldAll = await keyboardInputService.waitForHost(MAX_HOST_DELAY_MS);
    const isHidden = isUnseen && (await keyboardInputService.hasInputText().catch(() => false));
    if (!isToldAll || context !== this.#latest || !this.#now.text) return null;
    if (isHidden) return "hidden";
    if (!isBeforeCaret(this.#now.text, context)) {
      const beginning = this.#findBeginning(context);
      if (beginning === undefined) return "parted";
      this.#settle({ ...this.#now, text: beginning, isCut: true }, context);
      return "cut";
    }
    const isNewBefore = context.textBeforeCursor !== this.#place?.textBeforeCursor;
    const isNewBehind = context.textAfterCursor !== this.#place?.textAfterCursor;
    if (isNewBefore && isNewBehind) return "parted";
    this.#settle(this.#now, context);
    return isNewBefore || isNewBehind ? "beside" : null;
  }

  #settle(shown: State, place: ContextSnapshot): void {
    this.#shown = shown;
    this.#place = place;
    this.#coming = [];
  }

  get isCut(): boolean {
    return this.#shown.isCut === true;
  }

  /** So much of the own text as a full field has in its place. */
  #findBeginning(context: ContextSnapshot): string | undefined {
    const { textBeforeCursor, selectedText, textAfterCursor } = context;
    if (!this.#place || selectedText || textAfterCursor !== this.#place.textAfterCursor) return;
    const before = this.#place.textBeforeCursor;
    const start = before.slice(0, before.length - this.#shown.text.length);
    const { text } = this.#now;
    const beginnings = Array.from(text.slice(1), (_, end) => text.slice(0, end + 1));
    return beginnings.find((beginning) => isEndOf(textBeforeCursor, start + beginning));
  }
}

function isBeforeCaret(text: string, context: ContextSnapshot): boolean {
  if (context.selectedText) return false;
  // Some hosts write capitals of their own.
  const [own, shown] = [text.toLowerCase(), context.textBeforeCursor.toLowerCase()];
  return shown.endsWith(own) || isEndOf(shown, own);
}

/** Hosts show only so much of a long text. */
const isEndOf = (shown: string, text: string) =>
  shown === text || (shown.length >= SHORTEST_WINDOW && text.endsWith(shown));

const sameBeginning = (one: string, other: string) => one.slice(0, commonPrefixLength(one, other));
