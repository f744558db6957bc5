import { commonPrefixLength } from "../../foundation/text/commonPrefixLength";
import type { ContextSnapshot } from "../host/contextSnapshot";
import { keyboardInputService } from "../host/keyboardInputService";
import { MAX_HOST_DELAY_MS } from "../host/PendingChanges";

/** If a host app reports text, it reports at least this many characters, unless there are fewer. */
const MIN_REPORTED_LENGTH = 8;

/**
 * How the host app has changed the text around the composition, or the composition itself:
 * - separated: the composing text is no longer right before the caret
 * - truncated: the field is full and contains only the beginning of the composing text
 * - notReported: the host app no longer reports any text, although the field contains some
 * - adjacent: the text on one side of the composing text has changed
 */
export type HostChange = "separated" | "truncated" | "notReported" | "adjacent";

interface ComposingState {
  /** The composing text, which is right before the caret. */
  text: string;
  /** What the user has typed to compose this text. */
  input: string;
  isTruncated?: true;
}

const NO_COMPOSING_TEXT: ComposingState = { text: "", input: "" };

/**
 * Compares the composing text, or the candidate that was committed last, with what the host app
 * reports. Each field needs a new tracker, and so does the text after a direct deletion.
 */
export class ComposingTextTracker {
  #currentState = NO_COMPOSING_TEXT;
  /** States that the host app hasn't reported yet, the oldest first. */
  #unreportedStates: ComposingState[] = [];
  /** The state that the host app has reported last, and the field at that time. */
  #reportedState = NO_COMPOSING_TEXT;
  #matchingContext: ContextSnapshot | null = null;
  #latestContext: ContextSnapshot | null = null;
  /** The input of the composing text that an app has cleared together with the whole field. */
  #clearedInput = "";

  /** `earlierChangeCount` is the number of changes before this text. Their reports are ignored. */
  constructor(private readonly earlierChangeCount = 0) {}

  /** Call this after each change of the composition. `committedText` is what it has committed. */
  expectText(text: string, input = "", committedText = ""): void {
    if (!text && !this.#currentState.text) return;
    this.#currentState = { text, input };
    this.#unreportedStates.push(text ? this.#currentState : { text: committedText, input });
    this.#clearedInput = getCommonPrefix(this.#clearedInput, input);
  }

  /** Call this before the composing text is deleted and inserted again. */
  expectDeletion(): void {
    this.#unreportedStates.push({ text: "", input: this.#currentState.input });
  }

  /**
   * Returns the input that was typed after the app had cleared the field. Null if the app hasn't
   * cleared it, or if this was called before.
   */
  takeRemainingInput(): string | null {
    const clearedInput = this.#clearedInput;
    this.#clearedInput = "";
    return clearedInput ? this.#currentState.input.slice(clearedInput.length) : null;
  }

  /**
   * Evaluates a report of the host app:
   * - expected: the composing text is before the caret, as it is now or as it was a moment ago
   * - cleared: the app has cleared the field, and with it the beginning of the composing text
   * - unexpected: anything else
   */
  checkReport(context: ContextSnapshot): "expected" | "cleared" | "unexpected" {
    this.#latestContext = context;
    if (keyboardInputService.changes.reportedCount <= this.earlierChangeCount) return "unexpected";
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
    // Reports are late but in order: unreported input was typed after the field had been cleared.
    const unreportedInputs = this.#unreportedStates.map(({ input }) => input);
    this.#clearedInput ||= unreportedInputs.reduce(getCommonPrefix, this.#reportedState.input);
    this.#reportedState = NO_COMPOSING_TEXT;
    this.#matchingContext = null;
    return this.#clearedInput ? "cleared" : "unexpected";
  }

  /**
   * Explains an unexpected report, once the host app has reported all changes of the keyboard. Null
   * if the text is as it should be, or if there is a newer report.
   */
  async findHostChange(context: ContextSnapshot): Promise<HostChange | null> {
    const isTextMissing =
      context.fullText === "" && keyboardInputService.changes.wasLastReportExpected;
    const hasReportedAll = await keyboardInputService.waitForHost(MAX_HOST_DELAY_MS);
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
    // With other text on both sides, it is the same word in another place.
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

  /** The part of the composing text that a full field contains; undefined if it isn't truncated. */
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
      isReportedEndOf(textBeforeCursor, unchangedText + truncatedText),
    );
  }
}

function isTextBeforeCaret(text: string, context: ContextSnapshot): boolean {
  if (context.selectedText) return false;
  // Some fields capitalize all letters.
  const expectedText = text.toLowerCase();
  const reportedText = context.textBeforeCursor.toLowerCase();
  return reportedText.endsWith(expectedText) || isReportedEndOf(reportedText, expectedText);
}

/** Whether the host app may have reported this text: all of it, or only its end if it is long. */
const isReportedEndOf = (reportedText: string, text: string) =>
  reportedText === text ||
  (reportedText.length >= MIN_REPORTED_LENGTH && text.endsWith(reportedText));

const getCommonPrefix = (a: string, b: string) => a.slice(0, commonPrefixLength(a, b));
