import type { KeyboardAction } from "../../foundation/native/KeyboardServiceModule";
import { debounce } from "../../foundation/tasks/debounce";
import { runBeside } from "../../foundation/tasks/runBeside";
import { isPasswordField } from "../../services/voice/keyboardInputContext";
import { type ContextSnapshot, getContextSnapshot, isOtherApp } from "../host/contextSnapshot";
import { cursorMoverService } from "../host/cursorMoverService";
import {
  documentContextService,
  type SelectedTextCaptureResult,
} from "../host/documentContextService";
import { keyboardInputService } from "../host/keyboardInputService";
import { textModifierService } from "../host/textModifierService";

/** One edit that the keyboard made with dictated text. */
export interface ContextAction {
  /** "insert" put a dictation in at the caret, "replace" put a rewrite in place of a text. */
  type: "insert" | "replace";
  insertedText: string;
  /** Its `selectedText` is what the edit replaced. */
  beforeSnapshot: ContextSnapshot;
  /** Its `selectedText` is what the edit put in, though the host does not show it selected. */
  afterSnapshot: ContextSnapshot;
  timestamp: number;
}

export interface TrackedTranscriptState {
  /** Oldest first. */
  contextStack: readonly ContextAction[];
  /** The last action that is applied, -1 for none. Those above it can be redone. */
  currentIndex: number;
  /** The host's text when the running dictation began. */
  pendingSnapshot?: ContextSnapshot;
  /** Set by the keyboard's store alone, while a long undo or redo runs. */
  isUndoing?: boolean;
  isRedoing?: boolean;
}

export type PendingSnapshotResult = SelectedTextCaptureResult;

const CHECK_INTERVAL = 1000;
/** The host reports an edit of the keyboard's within this time. */
const PAUSE_AFTER_EDIT = 1000;
const PAUSE_AFTER_CHANGE = 500;
const LONG_DELETION = 50;

/**
 * Remembers the keyboard's own edits in the host's field, takes them back and
 * does them again, and notices when anyone else changes the text.
 */
export class TranscriptTrackerService {
  #state = this.getInitialState();

  #onTextModified: (() => void) | null = null;
  #checkTimer: ReturnType<typeof setInterval> | undefined;
  #checkInterval = CHECK_INTERVAL;
  #checkEnabled = true;
  /** No check before this time. */
  #checkEnableTime = 0;
  #isChecking = false;

  /** Edits that run or wait their turn, and beginnings of dictations that are being noted. */
  #operations = 0;

  getState(): TrackedTranscriptState {
    return this.#state;
  }

  /** A member set to undefined is removed. */
  setState(patch: Partial<TrackedTranscriptState>): TrackedTranscriptState {
    const { pendingSnapshot, ...others } = { ...this.#state, ...patch };
    this.#state = pendingSnapshot ? { ...others, pendingSnapshot } : others;
    return this.#state;
  }

  resetState(): TrackedTranscriptState {
    this.#state = this.getInitialState();
    return this.#state;
  }

  getInitialState(): TrackedTranscriptState {
    return { contextStack: [], currentIndex: -1 };
  }

  getPreviousContextAction(): ContextAction | null {
    return this.#actionAt(this.#state.currentIndex - 1);
  }

  getCurrentContextAction(): ContextAction | null {
    return this.#actionAt(this.#state.currentIndex);
  }

  getNextContextAction(): ContextAction | null {
    return this.#actionAt(this.#state.currentIndex + 1);
  }

  /** What the host's text should look like now; null while nothing is tracked. */
  getCurrentContextSnapshot(): ContextSnapshot | null {
    const { pendingSnapshot, contextStack } = this.#state;
    return (
      pendingSnapshot ??
      this.getCurrentContextAction()?.afterSnapshot ??
      contextStack[0]?.beforeSnapshot ??
      null
    );
  }

  canUndo(): boolean {
    return this.#state.currentIndex >= 0;
  }

  canRedo(): boolean {
    return this.getNextContextAction() !== null;
  }

  #actionAt(index: number): ContextAction | null {
    return this.#state.contextStack[index] ?? null;
  }

  // The edits. None of them fails to its caller.

  /** Puts a dictation in at the caret. The history begins anew with it. */
  insertText(text: string): Promise<TrackedTranscriptState> {
    return this.#edit("[TranscriptTracker] Tanscript insert failed", async () => {
      const before = behindCharacter(await readHost());
      await textModifierService.insertText(text, { savedSnapshot: before });
      this.#record([], "insert", text, before);
    });
  }

  /** Puts a rewrite in place of a text that the snapshot, or else the pending one, has selected. */
  replaceText(
    oldText: string,
    newText: string,
    snapshot?: ContextSnapshot,
  ): Promise<TrackedTranscriptState> {
    return this.#edit("[TranscriptTracker] Rewrite failed", async () => {
      const host = await readHost();
      const before = snapshot ?? this.#state.pendingSnapshot ?? withSelectedText(host, oldText);
      const { placed, presses } = await this.#exchange(oldText, newText, before);
      const { contextStack, currentIndex } = this.#state;
      if (placed) {
        this.#record(contextStack.slice(0, currentIndex + 1), "replace", newText, before);
      } else {
        // Nothing was taken out, so there is nothing that an undo would have to bring back.
        this.#record([], "replace", newText, behindSelection(host));
      }
      await this.#settle(presses, before, newText);
    });
  }

  async performUndo(): Promise<TrackedTranscriptState> {
    const action = this.getCurrentContextAction();
    if (!action) {
      console.warn("[TranscriptTracker] Undo failed: Stack is empty");
      return this.#state;
    }
    if (this.#operations > 0) return this.#state;
    return this.#edit("[TranscriptTracker] Undo failed", async () => {
      if (isElsewhere(await readHost(), action)) return;
      const { insertedText, beforeSnapshot, afterSnapshot } = action;
      const restored =
        beforeSnapshot.selectedText || (this.getPreviousContextAction()?.insertedText ?? "");
      const { presses } = await this.#exchange(insertedText, restored, afterSnapshot);
      this.#step(-1, action);
      await this.#settle(presses, afterSnapshot, restored || beforeSnapshot.textBeforeCursor);
    });
  }

  async performRedo(): Promise<TrackedTranscriptState> {
    const action = this.getNextContextAction();
    if (!action) {
      const isEmpty = this.#state.contextStack.length === 0;
      console.warn(
        isEmpty
          ? "[TranscriptTracker] Redo failed: Stack is empty"
          : "[TranscriptTracker] Redo failed: Already at stack top",
      );
      return this.#state;
    }
    if (this.#operations > 0) return this.#state;
    return this.#edit("[TranscriptTracker] Redo failed", async () => {
      if (isElsewhere(await readHost(), action)) return;
      const { insertedText, beforeSnapshot } = action;
      const { selectedText, textBeforeCursor } = beforeSnapshot;
      if (selectedText) {
        const { presses } = await this.#exchange(selectedText, insertedText, beforeSnapshot);
        this.#step(1, action);
        await this.#settle(presses, beforeSnapshot, insertedText);
        return;
      }
      const savedSnapshot = { ...beforeSnapshot, textBeforeCursor: "" };
      await cursorMoverService.moveCursorToTextEnd(textBeforeCursor, { savedSnapshot });
      await textModifierService.insertText(insertedText, { savedSnapshot: beforeSnapshot });
      this.#step(1, action);
    });
  }

  /** Notes the host's text as a dictation begins. Storing it is left to the caller. */
  async parsePendingSnapshot(
    snapshot: ContextSnapshot,
    { enableCaptureSelectedText = false, enableExpandHistorySnapshot = true } = {},
  ): Promise<PendingSnapshotResult> {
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
      console.error(error);
      result = { ...result, success: false };
    } finally {
      this.#operations--;
      this.resumeCheck();
    }
    return result;
  }

  /** Runs in its turn and on a text that the host has reported; no check of it meanwhile. */
  async #edit(failure: string, run: () => Promise<void>): Promise<TrackedTranscriptState> {
    this.#operations++;
    await keyboardInputService.edit("dictation", async () => {
      this.pauseCheck();
      try {
        await keyboardInputService.reported();
        await run();
      } catch (error) {
        console.error(failure, error);
      } finally {
        this.#operations--;
        this.resumeCheck();
      }
    });
    return this.#state;
  }

  /**
   * Takes the old text out where the snapshot has it and puts the new one in at
   * the caret, which stands wherever it did when the old text was not found.
   */
  async #exchange(
    oldText: string,
    newText: string,
    savedSnapshot: ContextSnapshot,
  ): Promise<{ placed: boolean; presses: number }> {
    const textBefore = await cursorMoverService.placeCursorBehind(oldText, savedSnapshot);
    const placed = textBefore !== null;
    let presses = 0;
    if (placed) {
      presses = await textModifierService.deleteText(oldText, {
        savedSnapshot: { ...savedSnapshot, textBeforeCursor: textBefore },
      });
    }
    if (newText) await textModifierService.insertText(newText, { savedSnapshot });
    return { placed, presses };
  }

  #record(
    earlier: readonly ContextAction[],
    type: ContextAction["type"],
    insertedText: string,
    beforeSnapshot: ContextSnapshot,
  ): void {
    if (isPasswordField(beforeSnapshot)) {
      this.resetState();
      return;
    }
    const afterSnapshot = withSelectedText(beforeSnapshot, insertedText);
    const { timestamp } = afterSnapshot;
    const action = { type, insertedText, beforeSnapshot, afterSnapshot, timestamp };
    this.setState({
      contextStack: [...earlier, action],
      currentIndex: earlier.length,
      pendingSnapshot: undefined,
    });
  }

  #step(by: 1 | -1, action: ContextAction): void {
    const { contextStack, currentIndex } = this.#state;
    // The history may have been dropped or begun anew while the edit ran.
    if (this.#actionAt(by < 0 ? currentIndex : currentIndex + 1) !== action) return;
    this.setState({
      contextStack: [...contextStack],
      currentIndex: currentIndex + by,
      pendingSnapshot: undefined,
    });
  }

  /** A host takes its time with a long deletion, and the next edit must find it done. */
  async #settle(presses: number, snapshot: ContextSnapshot, expected: string): Promise<void> {
    if (presses < LONG_DELETION) return;
    await cursorMoverService.waitForContextUpdate(snapshot, "right", {
      maxChecks: 60,
      checkInterval: 100,
      customCheck: ({ textBeforeCursor }) => endAlike(textBeforeCursor, expected),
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
    this.#checkTimer = setInterval(() => runBeside(this.#check()), this.#checkInterval);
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
    this.#checkEnableTime = Date.now() + PAUSE_AFTER_EDIT;
  }

  canCheck(): boolean {
    return this.#operations === 0 && this.#checkEnabled && Date.now() >= this.#checkEnableTime;
  }

  async checkTextChanged(): Promise<boolean> {
    if (this.#isChecking) return false;
    this.#isChecking = true;
    try {
      const snapshot = this.getCurrentContextSnapshot();
      if (!snapshot) return false;
      const context = await keyboardInputService.getInputContext();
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
    this.#checkEnableTime = Math.max(this.#checkEnableTime, Date.now() + PAUSE_AFTER_CHANGE);
  };

  readonly #handleTextDidChange = debounce(() => runBeside(this.#check()), PAUSE_AFTER_CHANGE);

  /** Whoever types goes on from here, and takes nothing back any more. */
  readonly #handleKeyboardAction = ({ action }: { action: KeyboardAction }) => {
    const isOwn = keyboardInputService.author === "dictation";
    if (!isOwn && action !== "markedText") this.#onTextModified?.();
  };
}

const readHost = async () => getContextSnapshot(await keyboardInputService.getInputContext());

/** The person may have gone to another app since, or to a password, which no edit is ever of. */
const isElsewhere = (host: ContextSnapshot, { beforeSnapshot }: ContextAction) =>
  isPasswordField(host) || isOtherApp(host, beforeSnapshot);

/** Both texts are what stands before one caret, as far as each of them reaches. */
const endAlike = (a: string, b: string) => (a && b ? a.endsWith(b) || b.endsWith(a) : a === b);

const withSelectedText = (snapshot: ContextSnapshot, selectedText: string): ContextSnapshot => ({
  ...snapshot,
  selectedText,
  fullText: snapshot.textBeforeCursor + selectedText + snapshot.textAfterCursor,
  timestamp: Date.now(),
});

const behindSelection = (snapshot: ContextSnapshot): ContextSnapshot =>
  behindCharacter({
    ...snapshot,
    textBeforeCursor: snapshot.textBeforeCursor + snapshot.selectedText,
    selectedText: "",
  });

/** An edit divides no character: the host makes it behind one in which the caret stands. */
function behindCharacter(snapshot: ContextSnapshot): ContextSnapshot {
  const { textBeforeCursor, selectedText, textAfterCursor } = snapshot;
  if (selectedText || !/^[\udc00-\udfff]/.test(textAfterCursor)) return snapshot;
  return {
    ...snapshot,
    textBeforeCursor: textBeforeCursor + textAfterCursor.slice(0, 1),
    textAfterCursor: textAfterCursor.slice(1),
  };
}

export const transcriptTrackerService = new TranscriptTrackerService();
