import { commonPrefixLength } from "../../foundation/text/commonPrefixLength";
import type { ContextSnapshot } from "../host/contextSnapshot";
import { keyboardInputService } from "../host/keyboardInputService";
import { MAX_HOST_DELAY_MS } from "../host/PendingChanges";

/** Host apps that report only the text near the caret report at least this many characters. */
const MIN_REPORTED_LENGTH = 8;

/**
 * How the field's text differs from what the keyboard has written:
 * - separated: the composing text is no longer directly before the caret
 * - truncated: the field is full and contains only the beginning of the composing text
 * - notReported: the host app no longer reports any text, although the field isn't empty
 * - adjacent: the composing text is unchanged, but the text before or after it has changed
 */
export type HostTextChange = "separated" | "truncated" | "notReported" | "adjacent";

interface ComposingState {
  /** The composing text. The caret is directly after it. */
  text: string;
  /** The typed keys that `text` was composed from, such as "gks" for "한". */
  input: string;
  isTruncated?: true;
}

const NO_COMPOSING_TEXT: ComposingState = { text: "", input: "" };

/**
 * Detects changes to the composing text that the keyboard didn't make, by comparing it with the
 * text that the host app reports. While suggestions for the next word are displayed, it tracks the
 * committed candidate instead. Create a new tracker for each field, and after deleting text without
 * the engine.
 */
export class ComposingTextTracker {
  #currentState = NO_COMPOSING_TEXT;
  /** Expected states that the host app hasn't reported yet, oldest first. */
  #unreportedStates: ComposingState[] = [];
  /** The last expected state that the host app has reported. `#matchingContext` is that report. */
  #reportedState = NO_COMPOSING_TEXT;
  #matchingContext: ContextSnapshot | null = null;
  #latestContext: ContextSnapshot | null = null;
  /**
   * The part of the input that was lost when the host app cleared the field, for example after
   * sending a message.
   */
  #clearedInput = "";

  /**
   * Reports of the first `earlierChangeCount` changes never count as expected, because those
   * changes were made before this tracker was created.
   */
  constructor(private readonly earlierChangeCount = 0) {}

  /**
   * Call this after each change of the composing text. `committedText` is the text that was
   * committed with this change, if any.
   */
  setExpectedText(text: string, input = "", committedText = ""): void {
    if (!text && !this.#currentState.text) return;
    this.#currentState = { text, input };
    this.#unreportedStates.push(text ? this.#currentState : { text: committedText, input });
    this.#clearedInput = getCommonPrefix(this.#clearedInput, input);
  }

  /** Call this before the composing text is deleted and inserted again. */
  addExpectedDeletion(): void {
    this.#unreportedStates.push({ text: "", input: this.#currentState.input });
  }

  /**
   * Returns the input that the user has typed since the host app cleared the field. Returns null if
   * the field wasn't cleared, or if this input was already taken.
   */
  takeRemainingInput(): string | null {
    const clearedInput = this.#clearedInput;
    this.#clearedInput = "";
    return clearedInput ? this.#currentState.input.slice(clearedInput.length) : null;
  }

  /**
   * Compares a report of the host app with the composing text:
   * - expected: the text before the caret is the composing text, or an earlier version of it,
   *   because reports are delayed
   * - cleared: the host app has cleared the field, including the beginning of the composing text
   * - unexpected: anything else
   */
  compareWithHostReport(context: ContextSnapshot): "expected" | "cleared" | "unexpected" {
    this.#latestContext = context;
    if (keyboardInputService.textChangeStatus.settledCount <= this.earlierChangeCount)
      return "unexpected";
    const isFieldEmpty = context.fullText === "";
    const matchingIndex = this.#unreportedStates.findIndex(
      ({ text }) => (text || isFieldEmpty) && isTextBeforeCaret(text, context),
    );
    const reportedStates = this.#unreportedStates.splice(0, matchingIndex + 1);
    this.#reportedState = reportedStates.at(-1) ?? this.#reportedState;
    if (matchingIndex >= 0) {
      this.#matchingContext = context;
      return "expected";
    }
    if (!isFieldEmpty) return "unexpected";
    // Reports arrive in order, so input that hasn't been reported yet was typed after the field was
    // cleared.
    const unreportedInputs = this.#unreportedStates.map(({ input }) => input);
    this.#clearedInput ||= unreportedInputs.reduce(getCommonPrefix, this.#reportedState.input);
    this.#reportedState = NO_COMPOSING_TEXT;
    this.#matchingContext = null;
    return this.#clearedInput ? "cleared" : "unexpected";
  }

  /**
   * Waits until the host app has reported all changes of the keyboard, then determines what else
   * has changed in the field. Resolves to null if nothing has, or if it can't be determined.
   */
  async findHostTextChange(context: ContextSnapshot): Promise<HostTextChange | null> {
    const isTextMissing =
      context.fullText === "" && keyboardInputService.textChangeStatus.wasLastReportExpected;
    const hasReportedAll = await keyboardInputService.waitForHostReports(MAX_HOST_DELAY_MS);
    const isTextNotReported =
      isTextMissing && (await keyboardInputService.hasInputText().catch(() => false));
    if (!hasReportedAll || context !== this.#latestContext || !this.#currentState.text) return null;
    if (isTextNotReported) return "notReported";
    if (!isTextBeforeCaret(this.#currentState.text, context)) {
      const truncatedText = this.#findTruncatedText(context);
      if (truncatedText === undefined) return "separated";
      this.#setReportedState(
        { ...this.#currentState, text: truncatedText, isTruncated: true },
        context,
      );
      return "truncated";
    }
    const hasNewTextBefore = context.textBeforeCursor !== this.#matchingContext?.textBeforeCursor;
    const hasNewTextAfter = context.textAfterCursor !== this.#matchingContext?.textAfterCursor;
    // If the text on both sides is different, the caret has moved to another occurrence of the same
    // word.
    if (hasNewTextBefore && hasNewTextAfter) return "separated";
    this.#setReportedState(this.#currentState, context);
    return hasNewTextBefore || hasNewTextAfter ? "adjacent" : null;
  }

  #setReportedState(state: ComposingState, context: ContextSnapshot): void {
    this.#reportedState = state;
    this.#matchingContext = context;
    this.#unreportedStates = [];
  }

  get isTruncated(): boolean {
    return this.#reportedState.isTruncated === true;
  }

  /**
   * Returns the part of the composing text that fit into a full field. Undefined if the text wasn't
   * truncated.
   */
  #findTruncatedText(context: ContextSnapshot): string | undefined {
    const { textBeforeCursor, selectedText, textAfterCursor } = context;
    if (!this.#matchingContext || selectedText) return;
    if (textAfterCursor !== this.#matchingContext.textAfterCursor) return;
    const lastTextBefore = this.#matchingContext.textBeforeCursor;
    const unchangedLength = lastTextBefore.length - this.#reportedState.text.length;
    const unchangedText = lastTextBefore.slice(0, unchangedLength);
    const { text } = this.#currentState;
    const truncatedTexts = Array.from(text.slice(1), (_, index) => text.slice(0, index + 1));
    return truncatedTexts.find((truncatedText) =>
      matchesEndOfText(textBeforeCursor, unchangedText + truncatedText),
    );
  }
}

function isTextBeforeCaret(text: string, context: ContextSnapshot): boolean {
  if (context.selectedText) return false;
  // Ignore the case, because some fields convert all letters to capitals.
  const expectedText = text.toLowerCase();
  const reportedText = context.textBeforeCursor.toLowerCase();
  return reportedText.endsWith(expectedText) || matchesEndOfText(reportedText, expectedText);
}

/** Whether the host app may have reported `text`. Host apps may omit the start of long text. */
const matchesEndOfText = (reportedText: string, text: string) =>
  reportedText === text ||
  (reportedText.length >= MIN_REPORTED_LENGTH && text.endsWith(reportedText));

const getCommonPrefix = (a: string, b: string) => a.slice(0, commonPrefixLength(a, b));
