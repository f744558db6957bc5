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
  isDifferentApp,
  readSnapshot,
} from "../host/contextSnapshot";
import {
  documentContextService,
  type SelectedTextCaptureResult,
} from "../host/documentContextService";
import type { TypeSource } from "../host/FocusedField";
import { isInvisible, isSameField } from "../host/findText";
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
 * The text isn't checked for this long after an edit. By then, the host app has reported the edit.
 */
const CHECK_DELAY_AFTER_EDIT_MS = 1000;
const CHECK_DELAY_AFTER_CHANGE_MS = 500;
/**
 * All empty fields of an app look the same. An empty field that gets the focus within this time
 * after the keyboard was hidden counts as the same field.
 */
const EMPTY_FIELD_TIMEOUT_MS = 60_000;

/**
 * Tracks the texts that the keyboard has inserted by dictation, undoes and redoes them, and detects
 * when anyone else changes the text.
 */
export class TranscriptTrackerService {
  #onTextModified: (() => void) | null = null;
  #checkTimer: ReturnType<typeof setInterval> | undefined;
  #checkInterval = DEFAULT_CHECK_INTERVAL_MS;
  #checkEnabled = true;
  /** Time from which the text may be checked again, as measured by `performance.now()`. */
  #checkEnableTime = 0;
  #isChecking = false;

  /** Number of edits that are queued or running, and of running calls of `parsePendingSnapshot`. */
  #pendingOperationCount = 0;

  /** Whether anyone else has changed the text since the keyboard's last edit. */
  #hasForeignChange = false;

  /** Identifies the focused field: each focus event creates a new token. */
  #focusToken = {};
  /** The token of the field in which the current dictation was started. */
  #dictationFocusToken = this.#focusToken;
  #latestSnapshot: ContextSnapshot | null = null;
  #isKeyboardHidden = true;
  /**
   * The undo history of the field that had the focus when the keyboard was hidden, and the field at
   * that time.
   */
  #suspendedHistory: {
    state: TrackedTranscriptState;
    snapshot: ContextSnapshot;
    leftAt: number;
  } | null = null;

  constructor() {
    keyboardInputService.addListener("onTextDidChange", (context) => {
      this.#latestSnapshot = getContextSnapshot(context);
    });
    keyboardInputService.addListener("onKeyboardWillHide", () => {
      this.#isKeyboardHidden = true;
      const { contextStack, currentIndex } = this.getState();
      if (contextStack.length === 0 || !this.#latestSnapshot) return;
      const state = { contextStack, currentIndex };
      this.#suspendedHistory = { state, snapshot: this.#latestSnapshot, leftAt: Date.now() };
    });
    keyboardInputService.addListener("onKeyboardWillShow", () => this.#handleFieldFocus());
    keyboardInputService.onPasswordField((source) =>
      fireAndForget(this.#handlePasswordField(source)),
    );
    // Sent when a user's dictation history is deleted. Undone texts must be deleted with it.
    darwinEventBusService.addListener("onDeleteKeyboardSuggestInfo", () => this.clearHistory());
    // No "onKeyboardAction" event reports the end of a composition. Until then, the user may still
    // cancel it, so composing text doesn't count as a change.
    inputMethodEngineService.addListener("onCompositionCommitted", () => {
      this.#suspendedHistory = null;
      if (this.#checkTimer) this.#onTextModified?.();
    });
  }

  getState(): TrackedTranscriptState {
    return useTrackedTranscriptState.getState();
  }

  /** Merges `patch` into the state. Its undefined values are applied, too. */
  setState(patch: Partial<TrackedTranscriptState>): TrackedTranscriptState {
    useTrackedTranscriptState.setState(patch);
    return this.getState();
  }

  resetState(): TrackedTranscriptState {
    useTrackedTranscriptState.setState(getInitialState(), true);
    return this.getState();
  }

  /**
   * Also deletes the history that is kept while the keyboard is hidden: the next user must not be
   * able to redo what this user has undone.
   */
  clearHistory(): void {
    this.#suspendedHistory = null;
    this.resetState();
  }

  getPreviousContextAction(): ContextAction | null {
    return this.#getAction(this.getState().currentIndex - 1);
  }

  getCurrentContextAction(): ContextAction | null {
    return this.#getAction(this.getState().currentIndex);
  }

  getNextContextAction(): ContextAction | null {
    return this.#getAction(this.getState().currentIndex + 1);
  }

  /** The text that the field should contain now; null if no text is tracked. */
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

  #getAction(index: number): ContextAction | null {
    return this.getState().contextStack[index] ?? null;
  }

  // Edits. They never reject: false means that the edit was not made.

  /**
   * Inserts a dictated text at the caret, if the focused field belongs to the app that it was
   * dictated for. This starts a new undo history.
   */
  insertText(text: string, targetField?: KeyboardInputContext): Promise<boolean> {
    return this.#runEdit("[TranscriptTracker] Tanscript insert failed", () =>
      this.#insertAtCaret(text, targetField),
    );
  }

  /**
   * Replaces `oldText` with a rewrite. In `snapshot`, `oldText` is selected. By default, it is the
   * field when the dictation started. If the text can't be located, the field stays unchanged.
   */
  replaceText(oldText: string, newText: string, snapshot?: ContextSnapshot): Promise<boolean> {
    return this.#runEdit("[TranscriptTracker] Rewrite failed", async () => {
      const fieldSnapshot = snapshot ?? getDictationSnapshot() ?? (await readSnapshot());
      const beforeSnapshot = withSelectedText(fieldSnapshot, oldText);
      const replacement = await replaceTrackedText(beforeSnapshot, newText);
      if (!replacement) return false;
      const { contextStack, currentIndex } = this.getState();
      const previousActions = contextStack.slice(0, currentIndex + 1);
      if (replacement.insertedText === null) this.resetState();
      // A rewrite that changes nothing can't be undone.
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
   * Returns the field at the start of a dictation, extended by the surrounding text that the
   * keyboard remembers.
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
   * Queues an edit. It runs when the host app has reported the changes before it. In the meantime,
   * the text isn't checked for changes by anyone else.
   */
  #runEdit(errorMessage: string, performEdit: () => Promise<boolean>): Promise<boolean> {
    this.#pendingOperationCount++;
    return keyboardInputService.edit("dictation", async () => {
      this.pauseCheck();
      try {
        // Otherwise, the text would replace the word that is being composed.
        await inputMethodEngineService.endComposition();
        await keyboardInputService.waitForHost();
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
   * Inserts a text at the caret. Refuses a password field unless the dictation was started there.
   */
  async #insertAtCaret(text: string, targetField: KeyboardInputContext = {}): Promise<boolean> {
    const context = await keyboardInputService.getInputContext();
    const isPassword = isPasswordField(context);
    if (isDifferentApp(targetField, context)) return false;
    if (isPassword && !(await this.#isInDictationField("read"))) return false;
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
    this.#hasForeignChange = false;
    this.setState({
      contextStack: [...previousActions, action],
      currentIndex: previousActions.length,
    });
  }

  /**
   * Replaces the tracked text and moves through the undo history: backward with -1, forward with 1.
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
        // The history may have been deleted or restarted in the meantime.
        if (this.#getAction(direction < 0 ? index : index + 1) !== action) return isReplaced;
        if (isReplaced)
          this.setState({ contextStack: [...contextStack], currentIndex: index + direction });
        else showNotice({ kind: "error", message: t(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT) });
        return isReplaced;
      },
    );
  }

  /**
   * The undo history belongs to one field. If the keyboard was hidden, the same field may have the
   * focus again. Then its history is restored.
   */
  #handleFieldFocus(): void {
    const isTracking = this.getCurrentContextSnapshot() !== null;
    const isDifferentField = !this.#isKeyboardHidden;
    this.#focusToken = {};
    this.#isKeyboardHidden = false;
    this.#latestSnapshot = null;
    if (isTracking) this.resetState();
    if (isDifferentField && isTracking && this.#checkTimer) this.#onTextModified?.();
    if (!isDifferentField) fireAndForget(this.#restoreHistory());
  }

  /** The focused field may have become a password field since the dictation was started there. */
  async #handlePasswordField(source: TypeSource): Promise<void> {
    if (this.getState().contextStack.length > 0) this.resetState();
    if (!(await this.#isInDictationField(source))) return;
    const isTextInserted = useDictation.getState().status === VoiceRecorderStatusEnum.SUCCESS;
    if (!isTextInserted) voiceRecorderService.handlePasswordField();
  }

  /**
   * Whether the dictation was started in the password field that the host app has just reported.
   *
   * Some apps announce their field again when its type changes. That looks like a tap on another
   * field, since password fields report no text, and is treated as one. The opposite mistake would
   * be worse: users often tap a password field while they dictate into the field before it, and
   * would lose what they have said. This way, the dictated text stays in the user's own history,
   * where they can delete it.
   */
  async #isInDictationField(source: TypeSource): Promise<boolean> {
    // Only the result of a read can arrive before the focus event of the field that it describes.
    const mayBeAnother = source === "read" && this.#dictationFocusToken === this.#focusToken;
    if (mayBeAnother) await keyboardInputService.waitForFocusEvent();
    return this.#dictationFocusToken === this.#focusToken;
  }

  async #restoreHistory(): Promise<void> {
    const suspended = this.#suspendedHistory;
    if (!suspended) return;
    await this.#runEdit("[TranscriptTracker] Field check failed", async () => {
      const shown = await readSnapshot();
      const isKnown =
        !isInvisible(shown.fullText) || isRecent(suspended.leftAt, EMPTY_FIELD_TIMEOUT_MS);
      const isFieldUnchanged =
        isKnown && isSameField(suspended.snapshot, shown) && suspended === this.#suspendedHistory;
      if (isFieldUnchanged && !this.getCurrentContextSnapshot()) {
        this.#latestSnapshot ??= shown;
        this.setState(suspended.state);
      }
      return isFieldUnchanged;
    });
  }

  // Detecting changes by anyone else

  /** Calls back when anyone else has changed the field's text, such as the user or the host app. */
  startMonitoring(onTextModified: () => void, { interval }: { interval?: number } = {}): void {
    this.#onTextModified = onTextModified;
    if (interval) this.#checkInterval = interval;
    this.stopMonitoring();
    keyboardInputService.addListener("onTextWillChange", this.#handleTextWillChange);
    keyboardInputService.addListener("onTextDidChange", this.#handleTextDidChange);
    keyboardInputService.addListener("onKeyboardAction", this.#handleKeyboardAction);
    this.#checkTimer = setInterval(
      () => fireAndForget(this.#checkForForeignChange()),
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
      // Some host apps never report their text.
      if (!currentText && (await keyboardInputService.hasInputText())) return false;
      // If no change was announced, a different text only means that the caret is far away.
      if (!this.#hasForeignChange && currentText.trim()) return false;
      // If an edit of the keyboard has started in the meantime, the change may be its own.
      return this.canCheck() && documentContextService.checkSnapshotChanged(snapshot, context);
    } finally {
      this.#isChecking = false;
    }
  }

  readonly #checkForForeignChange = async () => {
    const monitoringTimer = this.#checkTimer;
    // Reading fails if no field has the focus. Then nothing has changed.
    if (!this.canCheck() || !(await this.checkTextChanged().catch(() => false))) return;
    // Monitoring may have been stopped in the meantime.
    if (monitoringTimer === this.#checkTimer) this.#onTextModified?.();
  };

  readonly #handleTextWillChange = () => {
    this.#hasForeignChange ||= keyboardInputService.currentEditSource !== "dictation";
    this.#checkEnableTime = Math.max(
      this.#checkEnableTime,
      performance.now() + CHECK_DELAY_AFTER_CHANGE_MS,
    );
  };

  readonly #handleTextDidChange = debounce(
    () => fireAndForget(this.#checkForForeignChange()),
    CHECK_DELAY_AFTER_CHANGE_MS,
  );

  /** Typing ends the undo history. Composing text doesn't, since the user may still cancel it. */
  readonly #handleKeyboardAction = ({ action }: { action: KeyboardAction }) => {
    const isDictationEdit = keyboardInputService.currentEditSource === "dictation";
    if (!isDictationEdit && action !== "markedText") this.#onTextModified?.();
  };
}

/** The field at the start of the current dictation; null if there is none. */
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
