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
  isOtherApp,
  readSnapshot,
} from "../host/contextSnapshot";
import {
  documentContextService,
  type SelectedTextCaptureResult,
} from "../host/documentContextService";
import type { TypeSource } from "../host/FocusedField";
import { isBlank, isSameField } from "../host/findText";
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

const CHECK_INTERVAL = 1000;
/** The host reports an edit of the keyboard's within this time. */
const PAUSE_AFTER_EDIT = 1000;
const PAUSE_AFTER_CHANGE = 500;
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
  #checkInterval = CHECK_INTERVAL;
  #checkEnabled = true;
  /** No check before this time. */
  #checkEnableTime = 0;
  #isChecking = false;

  /** Edits that run or wait their turn, and beginnings of dictations that are being noted. */
  #operations = 0;

  /** Someone else has changed the text since the keyboard's last edit. */
  #isTouched = false;

  /** A new one for each field that gets the focus. */
  #field = {};
  /** In which the running dictation began. */
  #dictationField = this.#field;
  #shown: ContextSnapshot | null = null;
  #isHidden = true;
  /** The history of a field that was left with the keyboard hidden, and what it showed then. */
  #away: { history: TrackedTranscriptState; shown: ContextSnapshot; leftAt: number } | null = null;

  constructor() {
    keyboardInputService.addListener("onTextDidChange", (context) => {
      this.#shown = getContextSnapshot(context);
    });
    keyboardInputService.addListener("onKeyboardWillHide", () => {
      this.#isHidden = true;
      const { contextStack, currentIndex } = this.getState();
      if (contextStack.length === 0 || !this.#shown) return;
      const history = { contextStack, currentIndex };
      this.#away = { history, shown: this.#shown, leftAt: Date.now() };
    });
    keyboardInputService.addListener("onKeyboardWillShow", () => this.#enterField());
    keyboardInputService.onPasswordField((source) => fireAndForget(this.#protectPassword(source)));
    // The user has deleted the history, and what was undone with it.
    darwinEventBusService.addListener("onDeleteKeyboardSuggestInfo", () => this.forget());
    // No action tells of it: as long as a word is composed, it may be taken back.
    inputMethodEngineService.addListener("onWordKept", () => {
      this.#away = null;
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
  forget(): void {
    this.#away = null;
    this.resetState();
  }

  getPreviousContextAction(): ContextAction | null {
    return this.#actionAt(this.getState().currentIndex - 1);
  }

  getCurrentContextAction(): ContextAction | null {
    return this.#actionAt(this.getState().currentIndex);
  }

  getNextContextAction(): ContextAction | null {
    return this.#actionAt(this.getState().currentIndex + 1);
  }

  /** What the host's text should look like now; null while nothing is tracked. */
  getCurrentContextSnapshot(): ContextSnapshot | null {
    return (
      pendingSnapshot() ??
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

  #actionAt(index: number): ContextAction | null {
    return this.getState().contextStack[index] ?? null;
  }

  // The edits. None of them fails to its caller: false stands for a text that is not in the field.

  /** Puts a dictation in at the caret of the app for which it was. The history begins anew with it. */
  insertText(text: string, into?: KeyboardInputContext): Promise<boolean> {
    return this.#edit("[TranscriptTracker] Tanscript insert failed", () =>
      this.#insert(text, into),
    );
  }

  /**
   * Puts a rewrite in place of a text that the snapshot, or else the running dictation's,
   * has selected. Without that place the field stays as it is.
   */
  replaceText(oldText: string, newText: string, snapshot?: ContextSnapshot): Promise<boolean> {
    return this.#edit("[TranscriptTracker] Rewrite failed", async () => {
      const known = snapshot ?? pendingSnapshot() ?? (await readSnapshot());
      const before = withSelectedText(known, oldText);
      const replacement = await replaceTrackedText(before, newText);
      if (!replacement) return false;
      const { contextStack, currentIndex } = this.getState();
      const earlier = contextStack.slice(0, currentIndex + 1);
      if (replacement.held === null) this.resetState();
      // An instruction that changes nothing leaves nothing to take back.
      else if (replacement.held !== oldText) {
        this.#record(earlier, "replace", replacement.held, before);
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
    if (this.#operations > 0) return false;
    const { beforeSnapshot, afterSnapshot } = action;
    const restored =
      beforeSnapshot.selectedText || (this.getPreviousContextAction()?.insertedText ?? "");
    return this.#step(-1, action, afterSnapshot, restored);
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
    if (this.#operations > 0) return false;
    return this.#step(1, action, action.beforeSnapshot, action.insertedText);
  }

  /** What the host shows as a dictation begins, and what the keyboard knows of the text around it. */
  async parsePendingSnapshot(
    snapshot: ContextSnapshot,
    { enableCaptureSelectedText = false, enableExpandHistorySnapshot = true } = {},
  ): Promise<PendingSnapshotResult> {
    this.#dictationField = this.#field;
    const tracked = this.getCurrentContextSnapshot();
    let result: PendingSnapshotResult = { success: true, contextSnapshot: snapshot };
    this.#operations++;
    try {
      if (enableCaptureSelectedText) {
        result = await documentContextService.captureSnapshotSelectedText(snapshot);
      }
      if (enableExpandHistorySnapshot && tracked) {
        const { contextSnapshot } = result;
        result = {
          ...result,
          contextSnapshot: documentContextService.expandSnapshotFromHistory(
            contextSnapshot,
            tracked,
          ),
        };
      }
    } catch (error) {
      reportFailure("[TranscriptTracker] The field cannot be noted:", error);
      result = { ...result, success: false };
    } finally {
      this.#operations--;
      this.resumeCheck();
    }
    return result;
  }

  /** Runs in its turn and on a text that the host has reported; no check of it meanwhile. */
  #edit(failure: string, run: () => Promise<boolean>): Promise<boolean> {
    this.#operations++;
    return keyboardInputService.edit("dictation", async () => {
      this.pauseCheck();
      try {
        // Or the text would take the place of a word in the making.
        await inputMethodEngineService.endComposition();
        await keyboardInputService.waitForHost();
        return await run();
      } catch (error) {
        reportFailure(failure, error);
        return false;
      } finally {
        this.#operations--;
        this.resumeCheck();
      }
    });
  }

  /** At the caret. A password is written into only where the dictation was begun for it. */
  async #insert(text: string, into: KeyboardInputContext = {}): Promise<boolean> {
    const shown = await keyboardInputService.getInputContext();
    const isPassword = isPasswordField(shown);
    if (isOtherApp(into, shown)) return false;
    if (isPassword && !(await this.#isInDictationField("read"))) return false;
    if (isPassword) voiceRecorderService.protectPassword();
    const written = await insertTrackedText(text);
    if (written && !isPassword) this.#record([], "insert", written.text, written.before);
    else this.resetState();
    return true;
  }

  #record(
    earlier: readonly ContextAction[],
    type: ContextAction["type"],
    insertedText: string,
    beforeSnapshot: ContextSnapshot,
  ): void {
    const afterSnapshot = withSelectedText(beforeSnapshot, insertedText);
    const { timestamp } = afterSnapshot;
    const action = { type, insertedText, beforeSnapshot, afterSnapshot, timestamp };
    this.#isTouched = false;
    this.setState({ contextStack: [...earlier, action], currentIndex: earlier.length });
  }

  /** Puts a text in place of the own one, and goes through the history with it. */
  #step(by: 1 | -1, action: ContextAction, own: ContextSnapshot, text: string): Promise<boolean> {
    return this.#edit(`[TranscriptTracker] ${by < 0 ? "Undo" : "Redo"} failed`, async () => {
      const isDone = (await replaceTrackedText(own, text)) !== null;
      const { contextStack, currentIndex: now } = this.getState();
      // The history may have been dropped or begun anew meanwhile.
      if (this.#actionAt(by < 0 ? now : now + 1) !== action) return isDone;
      if (isDone) this.setState({ contextStack: [...contextStack], currentIndex: now + by });
      else showNotice({ kind: "error", message: t(ERROR_MESSAGES.SOMETHINGS_NOT_RIGHT) });
      return isDone;
    });
  }

  /** What can be taken back belongs to one field. After a hide that may be the same one again. */
  #enterField(): void {
    const isTracking = this.getCurrentContextSnapshot() !== null;
    const isAnother = !this.#isHidden;
    this.#field = {};
    this.#isHidden = false;
    this.#shown = null;
    if (isTracking) this.resetState();
    if (isAnother && isTracking && this.#checkTimer) this.#onTextModified?.();
    if (!isAnother) fireAndForget(this.#comeBack());
  }

  /** The field in front may have become a password field since the dictation was begun there. */
  async #protectPassword(source: TypeSource): Promise<void> {
    if (this.getState().contextStack.length > 0) this.resetState();
    if (!(await this.#isInDictationField(source))) return;
    const isWritten = useDictation.getState().status === VoiceRecorderStatusEnum.SUCCESS;
    if (!isWritten) voiceRecorderService.protectPassword();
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
    const mayBeAnother = source === "read" && this.#dictationField === this.#field;
    if (mayBeAnother) await keyboardInputService.waitForFocusEvent();
    return this.#dictationField === this.#field;
  }

  async #comeBack(): Promise<void> {
    const away = this.#away;
    if (!away) return;
    await this.#edit("[TranscriptTracker] Field check failed", async () => {
      const shown = await readSnapshot();
      const isKnown = !isBlank(shown.fullText) || isRecent(away.leftAt, EMPTY_FIELD_TIMEOUT_MS);
      const isSame = isKnown && isSameField(away.shown, shown) && away === this.#away;
      if (isSame && !this.getCurrentContextSnapshot()) {
        this.#shown ??= shown;
        this.setState(away.history);
      }
      return isSame;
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
    this.#checkTimer = setInterval(() => fireAndForget(this.#check()), this.#checkInterval);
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
    this.#checkEnableTime = performance.now() + PAUSE_AFTER_EDIT;
  }

  canCheck(): boolean {
    return (
      this.#operations === 0 && this.#checkEnabled && performance.now() >= this.#checkEnableTime
    );
  }

  async checkTextChanged(): Promise<boolean> {
    if (this.#isChecking) return false;
    this.#isChecking = true;
    try {
      const snapshot = this.getCurrentContextSnapshot();
      if (!snapshot) return false;
      const context = await keyboardInputService.getInputContext();
      const shown = getContextFullText(context);
      // Some hosts never tell their text.
      if (!shown && (await keyboardInputService.hasInputText())) return false;
      // As long as nobody changes the text, another one is only seen from far away.
      if (!this.#isTouched && shown.trim()) return false;
      // An edit that began meanwhile is no change by anyone else.
      return this.canCheck() && documentContextService.checkSnapshotChanged(snapshot, context);
    } finally {
      this.#isChecking = false;
    }
  }

  readonly #check = async () => {
    const monitoring = this.#checkTimer;
    // Without a field in use there is nothing to read, and nothing that has changed.
    if (!this.canCheck() || !(await this.checkTextChanged().catch(() => false))) return;
    // It may have been stopped meanwhile.
    if (monitoring === this.#checkTimer) this.#onTextModified?.();
  };

  readonly #handleTextWillChange = () => {
    this.#isTouched ||= keyboardInputService.author !== "dictation";
    this.#checkEnableTime = Math.max(this.#checkEnableTime, performance.now() + PAUSE_AFTER_CHANGE);
  };

  readonly #handleTextDidChange = debounce(() => fireAndForget(this.#check()), PAUSE_AFTER_CHANGE);

  /** Whoever types goes on from here, and takes nothing back any more. */
  readonly #handleKeyboardAction = ({ action }: { action: KeyboardAction }) => {
    const isOwn = keyboardInputService.author === "dictation";
    if (!isOwn && action !== "markedText") this.#onTextModified?.();
  };
}

/** The host's text when the running dictation began. */
function pendingSnapshot(): ContextSnapshot | null {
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
