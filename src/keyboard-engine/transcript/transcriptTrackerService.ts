import { darwinEventBusService } from "../../foundation/darwinEventBusService";
import { ERROR_MESSAGES } from "../../foundation/errorMessages";
import { reportFailure } from "../../foundation/errorReporting";
import { isRecent } from "../../foundation/isRecent";
import type { KeyboardAction } from "../../foundation/native/KeyboardServiceModule";
import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { debounce } from "../../foundation/tasks/debounce";
import { fireAndForget } from "../../foundation/tasks/fireAndForget";
import { t } from "../../i18n/i18n";
import { isDictationActive, useDictation } from "../../services/voice/dictation";
import { isPasswordField } from "../../services/voice/keyboardInputContext";
import { voiceRecorderService } from "../../services/voice/voiceRecorderService";
import { inputMethodEngineService } from "../composition/inputMethodEngineService";
import {
  type ContextSnapshot,
  getContextFullText,
  getContextSnapshot,
  includesFieldText,
  isDifferentApp,
  readContextSnapshot,
} from "../host/contextSnapshot";
import {
  documentContextService,
  type SelectedTextCaptureResult,
} from "../host/documentContextService";
import type { FieldTypeSource } from "../host/FocusedField";
import { hasOnlyInvisibleCharacters, isSameField } from "../host/findText";
import { insertTrackedText } from "../host/insertTrackedText";
import { keyboardInputService } from "../host/keyboardInputService";
import { replaceTrackedText } from "../host/replaceTrackedText";
import { showNotice } from "../notices/notice";
import {
  type ContextAction,
  getInitialState,
  type TrackedTranscriptState,
  useTrackedTranscriptState,
} from "./trackedTranscriptState";

export type PendingSnapshotResult = SelectedTextCaptureResult;

const DEFAULT_CHECK_INTERVAL_MS = 1000;
/**
 * Delay after an edit by the keyboard before the text is checked for other changes. By then, the
 * host app has usually reported the edit.
 */
const CHECK_DELAY_AFTER_EDIT_MS = 1000;
const CHECK_DELAY_AFTER_CHANGE_MS = 500;
/**
 * An empty field counts as the previous one if the keyboard was hidden for less than this time,
 * because empty fields can't be told apart by their text.
 */
const EMPTY_FIELD_TIMEOUT_MS = 60_000;

/**
 * Inserts transcripts and rewrites, undoes and redoes them, and detects when the user or the host
 * app changes the text.
 */
export class TranscriptTrackerService {
  #onTextModified: (() => void) | null = null;
  #checkTimer: ReturnType<typeof setInterval> | undefined;
  #checkInterval = DEFAULT_CHECK_INTERVAL_MS;
  #checkEnabled = true;
  /** Earliest time for the next check, as a value of `performance.now()`. */
  #checkEnableTime = 0;
  #isChecking = false;

  /**
   * Number of queued and running edits, plus running calls of `parsePendingSnapshot` and
   * `#resetIfDifferentField`.
   */
  #pendingOperationCount = 0;

  /**
   * Whether the user or the host app has changed the text since the last transcript was inserted.
   */
  #hasExternalChange = false;

  /** Identifies the focused field: each focus event creates a new token. */
  #focusToken = {};
  /** The token of the field in which the current dictation was started. */
  #dictationFocusToken = this.#focusToken;
  #latestSnapshot: ContextSnapshot | null = null;
  #isKeyboardHidden = true;
  /**
   * The undo history of the last focused field, kept while the keyboard is hidden, and a snapshot
   * of that field.
   */
  #suspendedHistory: {
    state: TrackedTranscriptState;
    snapshot: ContextSnapshot;
    keyboardHiddenAt: number;
  } | null = null;

  constructor() {
    keyboardInputService.addListener("onTextDidChange", (context) => {
      if (includesFieldText(context)) this.#latestSnapshot = getContextSnapshot(context);
    });
    keyboardInputService.addListener("onKeyboardWillHide", () => {
      this.#isKeyboardHidden = true;
      const { contextStack, currentIndex } = this.getState();
      if (contextStack.length === 0 || !this.#latestSnapshot) return;
      const state = { contextStack, currentIndex };
      this.#suspendedHistory = {
        state,
        snapshot: this.#latestSnapshot,
        keyboardHiddenAt: Date.now(),
      };
    });
    keyboardInputService.addListener("onKeyboardWillShow", () => this.#handleFieldFocus());
    keyboardInputService.onPasswordField((source) =>
      fireAndForget(this.#handlePasswordField(source)),
    );
    // The main app sends this event when it deletes the dictation history. The undo history
    // contains dictated text as well, so delete it, too.
    darwinEventBusService.addListener("onDeleteKeyboardSuggestInfo", () => this.clearUndoHistory());
    // Composing text counts as a text change only when it is committed, because the user may still
    // cancel it. Committing it doesn't send an "onKeyboardAction" event, so it is handled here.
    inputMethodEngineService.addListener("onCompositionCommitted", () => {
      this.#suspendedHistory = null;
      if (this.#checkTimer) this.#onTextModified?.();
    });
  }

  getState(): TrackedTranscriptState {
    return useTrackedTranscriptState.getState();
  }

  /**
   * Merges `patch` into the state. A property that is undefined in `patch` becomes undefined in the
   * state.
   */
  setState(patch: Partial<TrackedTranscriptState>): TrackedTranscriptState {
    useTrackedTranscriptState.setState(patch);
    return this.getState();
  }

  resetState(): TrackedTranscriptState {
    useTrackedTranscriptState.setState(getInitialState(), true);
    return this.getState();
  }

  /**
   * Deletes the undo history, including the one that is kept while the keyboard is hidden.
   * Otherwise, the next user could redo text that this user has undone.
   */
  clearUndoHistory(): void {
    this.#suspendedHistory = null;
    this.resetState();
  }

  getPreviousContextAction(): ContextAction | null {
    return this.#getContextAction(this.getState().currentIndex - 1);
  }

  getCurrentContextAction(): ContextAction | null {
    return this.#getContextAction(this.getState().currentIndex);
  }

  getNextContextAction(): ContextAction | null {
    return this.#getContextAction(this.getState().currentIndex + 1);
  }

  /**
   * Returns a snapshot with the text that the field should contain now. Null if no text is tracked.
   */
  getCurrentContextSnapshot(): ContextSnapshot | null {
    return (
      getDictationSnapshot() ??
      this.getCurrentContextAction()?.afterSnapshot ??
      this.getState().contextStack[0]?.beforeSnapshot ??
      null
    );
  }

  canUndo(): boolean {
    return this.getState().currentIndex >= 0;
  }

  canRedo(): boolean {
    return this.getNextContextAction() !== null;
  }

  #getContextAction(index: number): ContextAction | null {
    return this.getState().contextStack[index] ?? null;
  }

  // Methods that edit the field. They never reject, but resolve to false if the edit fails.

  /**
   * Inserts a transcript at the caret and starts a new undo history. Resolves to false if the
   * transcript can't be inserted, for example because the focused field and `targetField` belong to
   * different apps.
   */
  insertText(text: string, targetField?: KeyboardInputContext): Promise<boolean> {
    return this.#runEdit("[TranscriptTracker] Tanscript insert failed", () =>
      this.#insertAtCaret(text, targetField),
    );
  }

  /**
   * Replaces `oldText` with a rewrite. In `snapshot`, `oldText` must be the selected text. The
   * default snapshot is the field at the start of the active dictation or, without one, the current
   * field. If `oldText` can't be found, doesn't change the field.
   */
  replaceText(oldText: string, newText: string, snapshot?: ContextSnapshot): Promise<boolean> {
    return this.#runEdit("[TranscriptTracker] Rewrite failed", async () => {
      const fieldSnapshot = snapshot ?? getDictationSnapshot() ?? (await readContextSnapshot());
      const beforeSnapshot = withSelectedText(fieldSnapshot, oldText);
      const replacement = await replaceTrackedText(beforeSnapshot, newText);
      if (!replacement) return false;
      const { contextStack, currentIndex } = this.getState();
      const previousActions = contextStack.slice(0, currentIndex + 1);
      if (replacement.insertedText === null) this.resetState();
      // Add the rewrite to the undo history only if it has changed the text.
      else if (replacement.insertedText !== oldText) {
        this.#recordAction(previousActions, "replace", replacement.insertedText, beforeSnapshot);
      }
      return true;
    });
  }

  async performUndo(): Promise<boolean> {
    const action = this.getCurrentContextAction();
    if (!action) {
      console.warn("[TranscriptTracker] Undo failed: Stack is empty");
      return false;
    }
    if (this.#pendingOperationCount > 0) return false;
    const { beforeSnapshot, afterSnapshot } = action;
    const restoredText =
      beforeSnapshot.selectedText || (this.getPreviousContextAction()?.insertedText ?? "");
    return this.#undoOrRedo(-1, action, afterSnapshot, restoredText);
  }

  async performRedo(): Promise<boolean> {
    const action = this.getNextContextAction();
    if (!action) {
      const isEmpty = this.getState().contextStack.length === 0;
      console.warn(
        isEmpty
          ? "[TranscriptTracker] Redo failed: Stack is empty"
          : "[TranscriptTracker] Redo failed: Already at stack top",
      );
      return false;
    }
    if (this.#pendingOperationCount > 0) return false;
    return this.#undoOrRedo(1, action, action.beforeSnapshot, action.insertedText);
  }

  /**
   * Call this at the start of a dictation. Returns the snapshot, extended with surrounding text
   * that the keyboard remembers from earlier edits.
   */
  async parsePendingSnapshot(
    snapshot: ContextSnapshot,
    { enableCaptureSelectedText = false, enableExpandHistorySnapshot = true } = {},
  ): Promise<PendingSnapshotResult> {
    this.#dictationFocusToken = this.#focusToken;
    const trackedSnapshot = this.getCurrentContextSnapshot();
    let result: PendingSnapshotResult = { success: true, contextSnapshot: snapshot };
    this.#pendingOperationCount++;
    try {
      if (enableCaptureSelectedText) {
        result = await documentContextService.captureSnapshotSelectedText(snapshot);
      }
      if (enableExpandHistorySnapshot && trackedSnapshot) {
        const { contextSnapshot } = result;
        result = {
          ...result,
          contextSnapshot: documentContextService.expandSnapshotFromHistory(
            contextSnapshot,
            trackedSnapshot,
          ),
        };
      }
    } catch (error) {
      reportFailure(
        "[TranscriptTracker] Reading the field at the start of a dictation failed:",
        error,
      );
      result = { ...result, success: false };
    } finally {
      this.#pendingOperationCount--;
      this.resumeCheck();
    }
    return result;
  }

  /**
   * Queues an edit. Before it changes the text, waits briefly for the host app to report earlier
   * changes. Until the edit has finished, the text isn't checked for changes by the user or the
   * host app.
   */
  #runEdit(errorMessage: string, performEdit: () => Promise<boolean>): Promise<boolean> {
    this.#pendingOperationCount++;
    return keyboardInputService.edit("dictation", async () => {
      this.pauseCheck();
      try {
        // Commit the composing text first. Otherwise, the edit would replace it.
        await inputMethodEngineService.endComposition();
        await keyboardInputService.waitForHostReports();
        return await performEdit();
      } catch (error) {
        reportFailure(errorMessage, error);
        return false;
      } finally {
        this.#pendingOperationCount--;
        this.resumeCheck();
      }
    });
  }

  /**
   * Inserts a transcript at the caret. Refuses to insert it into a password field unless the
   * dictation was started there.
   */
  async #insertAtCaret(text: string, targetField: KeyboardInputContext = {}): Promise<boolean> {
    const context = await keyboardInputService.getInputContext();
    const isPassword = isPasswordField(context);
    if (isDifferentApp(targetField, context)) return false;
    if (isPassword && !(await this.#isDictationInPasswordField("read"))) return false;
    if (isPassword) voiceRecorderService.handlePasswordField();
    const insertion = await insertTrackedText(text);
    if (insertion && !isPassword)
      this.#recordAction([], "insert", insertion.text, insertion.beforeSnapshot);
    else this.resetState();
    return true;
  }

  #recordAction(
    previousActions: readonly ContextAction[],
    type: ContextAction["type"],
    insertedText: string,
    beforeSnapshot: ContextSnapshot,
  ): void {
    const afterSnapshot = withSelectedText(beforeSnapshot, insertedText);
    const { timestamp } = afterSnapshot;
    const action = { type, insertedText, beforeSnapshot, afterSnapshot, timestamp };
    this.#hasExternalChange = false;
    this.setState({
      contextStack: [...previousActions, action],
      currentIndex: previousActions.length,
    });
  }

  /**
   * Replaces the tracked text with `newText` and moves one step through the undo history: -1 is an
   * undo, 1 is a redo.
   */
  #undoOrRedo(
    direction: 1 | -1,
    action: ContextAction,
    target: ContextSnapshot,
    newText: string,
  ): Promise<boolean> {
    return this.#runEdit(
      `[TranscriptTracker] ${direction < 0 ? "Undo" : "Redo"} failed`,
      async () => {
        const isReplaced = (await replaceTrackedText(target, newText)) !== null;
        const { contextStack, currentIndex: index } = this.getState();
        // Don't change the undo history if it was deleted or restarted in the meantime.
        if (this.#getContextAction(direction < 0 ? index : index + 1) !== action) return isReplaced;
        if (isReplaced)
          this.setState({ contextStack: [...contextStack], currentIndex: index + direction });
        else showNotice({ kind: "error", message: t(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT) });
        return isReplaced;
      },
    );
  }

  /**
   * Resets the undo history when another field gets the focus, because the history belongs to a
   * single field. If the keyboard was hidden, restores the history of the field that now has the
   * focus.
   */
  #handleFieldFocus(): void {
    this.#focusToken = {};
    if (!this.#isKeyboardHidden) {
      fireAndForget(this.#resetIfDifferentField());
      return;
    }
    this.#isKeyboardHidden = false;
    this.#latestSnapshot = null;
    if (this.getCurrentContextSnapshot()) this.resetState();
    fireAndForget(this.#restoreUndoHistory());
  }

  /**
   * Resets the undo history and reports a text change, unless the latest focus event was about the
   * same field as before. Some host apps send several focus events for the same field.
   */
  async #resetIfDifferentField(): Promise<void> {
    const { contextStack } = this.getState();
    this.#pendingOperationCount++;
    const isDifferentField = await keyboardInputService
      .hasLostFocus(keyboardInputService.focusId - 1)
      .finally(() => this.#pendingOperationCount--);
    // A transcript may have been inserted into the new field in the meantime.
    if (!isDifferentField || contextStack !== this.getState().contextStack) return;
    this.#latestSnapshot = null;
    this.resetState();
    if (this.#checkTimer) this.#onTextModified?.();
  }

  /**
   * Deletes the undo history when the host app reports a password field. If the current dictation
   * was started in that field and its transcript hasn't arrived yet, also removes the dictation
   * from the history and the log.
   */
  async #handlePasswordField(source: FieldTypeSource): Promise<void> {
    if (this.getState().contextStack.length > 0) this.resetState();
    if (!(await this.#isDictationInPasswordField(source))) return;
    const isTextInserted = useDictation.getState().status === VoiceRecorderStatusEnum.SUCCESS;
    if (!isTextInserted) voiceRecorderService.handlePasswordField();
  }

  /**
   * Returns whether the dictation was started in the password field that the host app has just
   * reported.
   *
   * Some apps send another focus event when a field becomes a password field. The keyboard can't
   * distinguish this from a tap on another field, because password fields report no text, so it
   * assumes a tap. The opposite mistake would be worse: users often tap a password field while they
   * dictate into the previous field, and would lose their transcript. With this assumption, the
   * worst case is that the transcript stays in the user's own history, where the user can delete
   * it.
   */
  async #isDictationInPasswordField(source: FieldTypeSource): Promise<boolean> {
    // If the type comes from a read, it may belong to another field whose focus event hasn't
    // arrived yet. So wait for that event.
    const mayBeAnother = source === "read" && this.#dictationFocusToken === this.#focusToken;
    if (mayBeAnother) await keyboardInputService.waitForFocusEvent();
    return this.#dictationFocusToken === this.#focusToken;
  }

  async #restoreUndoHistory(): Promise<void> {
    const suspendedHistory = this.#suspendedHistory;
    if (!suspendedHistory) return;
    await this.#runEdit("[TranscriptTracker] Field check failed", async () => {
      const currentSnapshot = await readContextSnapshot();
      const isKnown =
        !hasOnlyInvisibleCharacters(currentSnapshot.fullText) ||
        isRecent(suspendedHistory.keyboardHiddenAt, EMPTY_FIELD_TIMEOUT_MS);
      const isFieldUnchanged =
        isKnown &&
        isSameField(suspendedHistory.snapshot, currentSnapshot) &&
        suspendedHistory === this.#suspendedHistory;
      if (isFieldUnchanged && !this.getCurrentContextSnapshot()) {
        this.#latestSnapshot ??= currentSnapshot;
        this.setState(suspendedHistory.state);
      }
      return isFieldUnchanged;
    });
  }

  // Methods that detect text changes by the user or the host app

  /** Calls `onTextModified` when the user or the host app has changed the field's text. */
  startMonitoring(onTextModified: () => void, { interval }: { interval?: number } = {}): void {
    this.#onTextModified = onTextModified;
    if (interval) this.#checkInterval = interval;
    this.stopMonitoring();
    keyboardInputService.addListener("onTextWillChange", this.#handleTextWillChange);
    keyboardInputService.addListener("onTextDidChange", this.#handleTextDidChange);
    keyboardInputService.addListener("onKeyboardAction", this.#handleKeyboardAction);
    this.#checkTimer = setInterval(
      () => fireAndForget(this.#checkForExternalChange()),
      this.#checkInterval,
    );
  }

  stopMonitoring(): void {
    clearInterval(this.#checkTimer);
    this.#checkTimer = undefined;
    this.#handleTextDidChange.cancel();
    keyboardInputService.removeListener("onTextWillChange", this.#handleTextWillChange);
    keyboardInputService.removeListener("onTextDidChange", this.#handleTextDidChange);
    keyboardInputService.removeListener("onKeyboardAction", this.#handleKeyboardAction);
  }

  pauseCheck(): void {
    this.#checkEnabled = false;
    this.#checkEnableTime = 0;
  }

  resumeCheck(): void {
    this.#checkEnabled = true;
    this.#checkEnableTime = performance.now() + CHECK_DELAY_AFTER_EDIT_MS;
  }

  canCheck(): boolean {
    return (
      this.#pendingOperationCount === 0 &&
      this.#checkEnabled &&
      performance.now() >= this.#checkEnableTime
    );
  }

  async checkTextChanged(): Promise<boolean> {
    if (this.#isChecking) return false;
    this.#isChecking = true;
    try {
      const snapshot = this.getCurrentContextSnapshot();
      if (!snapshot) return false;
      const context = await keyboardInputService.getInputContext();
      const currentText = getContextFullText(context);
      // Some host apps never report their text, so an empty report doesn't mean that the text was
      // deleted.
      if (!currentText && (await keyboardInputService.hasInputText())) return false;
      // If the host app hasn't announced a change, it reports different text only because the caret
      // has moved.
      if (!this.#hasExternalChange && currentText.trim()) return false;
      // Don't report a change if the keyboard has started an edit in the meantime, because that
      // edit may have caused it.
      return this.canCheck() && documentContextService.checkSnapshotChanged(snapshot, context);
    } finally {
      this.#isChecking = false;
    }
  }

  readonly #checkForExternalChange = async () => {
    const monitoringTimer = this.#checkTimer;
    // Reading fails if no field has the focus. Treat this as "no change".
    if (!this.canCheck() || !(await this.checkTextChanged().catch(() => false))) return;
    // Monitoring may have been stopped in the meantime.
    if (monitoringTimer === this.#checkTimer) this.#onTextModified?.();
  };

  readonly #handleTextWillChange = () => {
    this.#hasExternalChange ||= keyboardInputService.currentEditSource !== "dictation";
    this.#checkEnableTime = Math.max(
      this.#checkEnableTime,
      performance.now() + CHECK_DELAY_AFTER_CHANGE_MS,
    );
  };

  readonly #handleTextDidChange = debounce(
    () => fireAndForget(this.#checkForExternalChange()),
    CHECK_DELAY_AFTER_CHANGE_MS,
  );

  /**
   * Reports key presses as text changes. Composing text doesn't count, because the user may still
   * cancel it.
   */
  readonly #handleKeyboardAction = ({ action }: { action: KeyboardAction }) => {
    const isDictationEdit = keyboardInputService.currentEditSource === "dictation";
    if (!isDictationEdit && action !== "markedText") this.#onTextModified?.();
  };
}

/** Returns the field at the start of the current dictation. Null if no dictation is active. */
function getDictationSnapshot(): ContextSnapshot | null {
  const { field } = useDictation.getState();
  return field && isDictationActive() ? getContextSnapshot(field) : null;
}

const withSelectedText = (snapshot: ContextSnapshot, selectedText: string): ContextSnapshot => ({
  ...snapshot,
  selectedText,
  fullText: snapshot.textBeforeCursor + selectedText + snapshot.textAfterCursor,
  timestamp: Date.now(),
});

export const transcriptTrackerService = new TranscriptTrackerService();
