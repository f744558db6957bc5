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
/** The host reports an edit of the keyboard's within this time. */
const CHECK_DELAY_AFTER_EDIT_MS = 1000;
const CHECK_DELAY_AFTER_CHANGE_MS = 500;
/**
 * All empty fields of an app look the same. One that gets the focus within this time after the
 * keyboard was hidden counts as the field before.
 */
const EMPTY_FIELD_TIMEOUT_MS = 60_000;

/**
 * Remembers the keyboard's own edits in the host's field, takes them back and
 * does them again, and notices when anyone else changes the text.
 */
export class TranscriptTrackerService {
  #onTextModified: (() => void) | null = null;
  #checkTimer: ReturnType<typeof setInterval> | undefined;
  #checkInterval = DEFAULT_CHECK_INTERVAL_MS;
  #checkEnabled = true;
  /** No check before this time. */
  #checkEnableTime = 0;
  #isChecking = false;

  /** Edits that run or wait their turn, and beginnings of dictations that are being noted. */
  #pendingOperationCount = 0;

  /** Someone else has changed the text since the keyboard's last edit. */
  #hasForeignChange = false;

  /** A new one for each field that gets the focus. */
  #focusToken = {};
  /** In which the running dictation began. */
  #dictationFocusToken = this.#focusToken;
  #latestSnapshot: ContextSnapshot | null = null;
  #isKeyboardHidden = true;
  /** The history of a field that was left with the keyboard hidden, and what it showed then. */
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
    // The user has deleted the history, and what was undone with it.
    darwinEventBusService.addListener("onDeleteKeyboardSuggestInfo", () => this.clearHistory());
    // No action tells of it: as long as a word is composed, it may be taken back.
    inputMethodEngineService.addListener("onCompositionCommitted", () => {
      this.#suspendedHistory = null;
      if (this.#checkTimer) this.#onTextModified?.();
    });
  }

  getState(): TrackedTranscriptState {
    return useTrackedTranscriptState.getState();
  }

  /** A member set to undefined is removed. */
  setState(patch: Partial<TrackedTranscriptState>): TrackedTranscriptState {
    useTrackedTranscriptState.setState(patch);
    return this.getState();
  }

  resetState(): TrackedTranscriptState {
    useTrackedTranscriptState.setState(getInitialState(), true);
    return this.getState();
  }

  /** Also what was put aside: the next person must not bring back what the last one took back. */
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

  /** What the host's text should look like now; null while nothing is tracked. */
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

  // The edits. None of them fails to its caller: false stands for a text that is not in the field.

  /** Puts a dictation in at the caret of the app for which it was. The history begins anew with it. */
  insertText(text: string, targetField?: KeyboardInputContext): Promise<boolean> {
    return this.#runEdit("[TranscriptTracker] Tanscript insert failed", () =>
      this.#insertAtCaret(text, targetField),
    );
  }

  /**
   * Puts a rewrite in place of a text that the snapshot, or else the running dictation's,
   * has selected. Without that place the field stays as it is.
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
      // An instruction that changes nothing leaves nothing to take back.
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

  /** What the host shows as a dictation begins, and what the keyboard knows of the text around it. */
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
      reportFailure("[TranscriptTracker] The field cannot be noted:", error);
      result = { ...result, success: false };
    } finally {
      this.#pendingOperationCount--;
      this.resumeCheck();
    }
    return result;
  }

  /** Runs in its turn and on a text that the host has reported; no check of it meanwhile. */
  #runEdit(errorMessage: string, performEdit: () => Promise<boolean>): Promise<boolean> {
    this.#pendingOperationCount++;
    return keyboardInputService.edit("dictation", async () => {
      this.pauseCheck();
      try {
        // Or the text would take the place of a word in the making.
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

  /** At the caret. A password is written into only where the dictation was begun for it. */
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

  /** Puts a text in place of the own one, and goes through the history with it. */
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
        // The history may have been dropped or begun anew meanwhile.
        if (this.#getAction(direction < 0 ? index : index + 1) !== action) return isReplaced;
        if (isReplaced)
          this.setState({ contextStack: [...contextStack], currentIndex: index + direction });
        else showNotice({ kind: "error", message: t(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT) });
        return isReplaced;
      },
    );
  }

  /** What can be taken back belongs to one field. After a hide that may be the same one again. */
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

  /** The field in front may have become a password field since the dictation was begun there. */
  async #handlePasswordField(source: TypeSource): Promise<void> {
    if (this.getState().contextStack.length > 0) this.resetState();
    if (!(await this.#isInDictationField(source))) return;
    const isTextInserted = useDictation.getState().status === VoiceRecorderStatusEnum.SUCCESS;
    if (!isTextInserted) voiceRecorderService.handlePasswordField();
  }

  /**
   * Whether the dictation was begun in the password field that the host has just reported.
   *
   * Some apps announce their field again when its type changes. That looks like a tap on another
   * field, since password fields report no text, and counts as one. The opposite mistake would be
   * worse: users often tap a password field while they dictate into the field before it, and would
   * lose what they have said. This way, what they have said into a readable field stays in their
   * own history, where they can delete it.
   */
  async #isInDictationField(source: TypeSource): Promise<boolean> {
    // Only a read may be earlier than the focus event of the field that it shows.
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

  // Watching for changes by anyone else

  /** Calls back whenever the host's text was changed other than by an edit above. */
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
      // Some hosts never tell their text.
      if (!currentText && (await keyboardInputService.hasInputText())) return false;
      // As long as nobody changes the text, another one is only seen from far away.
      if (!this.#hasForeignChange && currentText.trim()) return false;
      // An edit that began meanwhile is no change by anyone else.
      return this.canCheck() && documentContextService.checkSnapshotChanged(snapshot, context);
    } finally {
      this.#isChecking = false;
    }
  }

  readonly #checkForForeignChange = async () => {
    const monitoringTimer = this.#checkTimer;
    // Without a field in use there is nothing to read, and nothing that has changed.
    if (!this.canCheck() || !(await this.checkTextChanged().catch(() => false))) return;
    // It may have been stopped meanwhile.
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

  /** Whoever types goes on from here, and takes nothing back any more. */
  readonly #handleKeyboardAction = ({ action }: { action: KeyboardAction }) => {
    const isDictationEdit = keyboardInputService.currentEditSource === "dictation";
    if (!isDictationEdit && action !== "markedText") this.#onTextModified?.();
  };
}

/** The host's text when the running dictation began. */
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
