import fc from "fast-check";
import { splitGraphemes } from "unicode-segmenter/grapheme";
import { expect, vi } from "vitest";
import { startLibrime } from "../../../phone/process/composing/startLibrime";
import { createKeyboardEntry } from "../../../phone/process/createKeyboardSettings";
import { deletePhoneFolders } from "../../../phone/testing/deletePhoneFolders";
import {
  FakeTextFieldWithIds,
  MAX_FIELD_LENGTH,
} from "../../../phone/testing/FakeTextFieldWithIds";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { fuzz } from "../../../phone/testing/fuzz";
import { TestPhone } from "../../../phone/testing/TestPhone";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import type { ContextSnapshot } from "../host/contextSnapshot";
import { type FuzzRun, fuzzRunArbitrary, type UserAction } from "./testing/fuzzRunArbitrary";
import { TextIntegrityChecker, type TextPiece } from "./testing/TextIntegrityChecker";
import type { ContextAction } from "./trackedTranscriptState";

const { IDLE, RECORDING, SUCCESS } = VoiceRecorderStatusEnum;

async function runActions({
  textWindow,
  reportDelay,
  behavior,
  texts,
  steps,
}: FuzzRun): Promise<void> {
  const phone = new TestPhone({ textWindow, reportDelay });
  const app = await phone.loadInApp("keyboard", async () => ({
    ...(await import("../composition/inputMethodEngineService")),
    ...(await import("../host/contextSnapshot")),
    ...(await import("../host/keyboardInputService")),
    ...(await import("../../services/voice/dictation")),
    ...(await import("./transcriptTrackerService")),
  }));
  const { getContextSnapshot, useDictation } = app;
  const [input, tracker] = [app.keyboardInputService, app.transcriptTrackerService];
  const engine = app.inputMethodEngineService;
  const beginDictation = async (snapshot: ContextSnapshot) => {
    const { contextSnapshot: field } = await tracker.parsePendingSnapshot(snapshot);
    useDictation.setState({ status: RECORDING, field });
    return field;
  };
  const fields = [
    new FakeTextFieldWithIds("com.example.notes", behavior),
    new FakeTextFieldWithIds("com.example.notes"),
    new FakeTextFieldWithIds("com.example.chat"),
  ] as const;
  fields.forEach((field, index) => {
    field.replace(0, 0, texts[index] ?? "");
  });
  const textChecker = new TextIntegrityChecker(fields);
  const pieces = new WeakMap<ContextAction, TextPiece>();
  const getFocusedField = () => phone.hostField.textField as FakeTextFieldWithIds;
  const failures: unknown[] = [];
  const pendingWork: Promise<unknown>[] = [];
  /**
   * The last transcript or rewrite, unless another action has followed. Undoing it must succeed.
   */
  let undisturbedAction: ContextAction | null = null;
  let actionCount = 0;
  let lastSpokenAt = 0;

  /** The piece of text that the keyboard has replaced with `expectedText`. */
  let insertedPiece: TextPiece | null = null;
  let expectedText: string | undefined;
  for (const field of fields) {
    const replace = field.replace.bind(field);
    field.replace = (start, end, text) => {
      if (text && text === expectedText) insertedPiece = textChecker.createPiece(field, start, end);
      replace(start, end, text);
    };
  }

  /** Verifies the result of the next edit. By default, the edit must not change any text. */
  const defaultCheck = { text: undefined, check: () => textChecker.expectFieldsUnchanged() };
  let nextCheck: { text?: string; check(): void } = defaultCheck;
  const edit = input.edit.bind(input);
  input.edit = (source, performEdit) => {
    const { text, check } = nextCheck;
    nextCheck = defaultCheck;
    return edit(source, async () => {
      textChecker.beginEdit();
      [expectedText, insertedPiece] = [text, null];
      try {
        return await performEdit();
      } finally {
        try {
          if (source === "dictation") check();
        } catch (error) {
          failures.push(error);
        }
        textChecker.endEdit();
      }
    });
  };

  /**
   * Returns whether an undo or redo has succeeded, according to the undo history. If the history
   * was deleted in the meantime, checks the text instead.
   */
  function isUndoOrRedoDone(direction: 1 | -1, action: ContextAction, piece: TextPiece): boolean {
    const { contextStack, currentIndex } = tracker.getState();
    const index = contextStack.indexOf(action);
    return index < 0
      ? textChecker.isPieceReplaced(piece, piece.alternativeText)
      : index <= currentIndex === direction > 0;
  }

  /** Remembers inserted or replaced text, so that its undo can be checked later. */
  function trackPiece(piece: TextPiece, isUndisturbed: boolean): void {
    textChecker.updateReplacedPiece(piece);
    const action = tracker.getCurrentContextAction();
    if (!action || pieces.has(action)) return;
    pieces.set(action, piece);
    // Fields may change inserted text. The keyboard knows the result only if no other action has
    // followed and the host app reports the whole text.
    const isFullyReported = isUndisturbed && piece.text.length + 5 < textWindow;
    if (piece.field.behavior !== "none" && !isFullyReported) return;
    const { insertedText, beforeSnapshot } = action;
    expect([insertedText, beforeSnapshot.selectedText]).toEqual([
      piece.text,
      piece.alternativeText,
    ]);
    if (isUndisturbed) undisturbedAction = action;
  }

  function insertText(text: string): void {
    const initialActionCount = actionCount;
    const check = () => {
      textChecker.expectFieldsUnchanged(insertedPiece?.field);
      if (!insertedPiece) return;
      expect(textChecker.isPieceReplaced(insertedPiece, text)).toBe(true);
      trackPiece(insertedPiece, initialActionCount === actionCount);
    };
    nextCheck = { text, check };
    useDictation.setState({ status: SUCCESS });
    pendingWork.push(tracker.insertText(text));
  }

  /** Starts a rewrite of the selected text or, without a selection, of the last dictated text. */
  async function startRewrite(): Promise<{ piece: TextPiece; field: ContextSnapshot } | null> {
    const field = getFocusedField();
    const snapshot = getContextSnapshot(await input.getInputContext());
    const lastAction = tracker.getCurrentContextAction();
    const piece =
      field.text.slice(field.selectionStart, field.selectionEnd) === snapshot.selectedText &&
      snapshot.selectedText
        ? textChecker.createPiece(field, field.selectionStart, field.selectionEnd)
        : lastAction && pieces.get(lastAction);
    if (!piece || getFocusedField() !== piece.field) return null;
    const targetSnapshot = snapshot.selectedText ? snapshot : lastAction?.afterSnapshot;
    if (targetSnapshot?.selectedText !== piece.text) return null;
    return { piece, field: await beginDictation(targetSnapshot) };
  }

  function rewrite(oldPiece: TextPiece, text: string, snapshot: ContextSnapshot): void {
    // Known limitation: if a field truncates a rewrite, the text after it may be cut off, too. See
    // `planReplacement`.
    const { behavior, text: fieldText } = oldPiece.field;
    const newLength = fieldText.length - oldPiece.text.length + text.length;
    if (behavior === "shortens" && newLength > MAX_FIELD_LENGTH) return;
    const initialActionCount = actionCount;
    const check = () => {
      textChecker.expectFieldsUnchanged(insertedPiece?.field ?? oldPiece.field);
      // The old text may be replaced only if the rewrite went into the same field.
      if (
        (!insertedPiece || insertedPiece.field === oldPiece.field) &&
        textChecker.isPieceReplaced(oldPiece, text)
      ) {
        // Use a copy, because the original piece may belong to an earlier action in the undo
        // history.
        trackPiece(textChecker.copyPiece(oldPiece), initialActionCount === actionCount);
      } else {
        textChecker.expectFieldsUnchanged();
      }
    };
    nextCheck = { text, check };
    useDictation.setState({ status: SUCCESS });
    pendingWork.push(tracker.replaceText(oldPiece.text, text, snapshot));
  }

  function undoOrRedo(direction: 1 | -1): void {
    const action =
      direction < 0 ? tracker.getCurrentContextAction() : tracker.getNextContextAction();
    const piece = action && pieces.get(action);
    if (!action || !piece) return;
    const mustSucceed = direction < 0 && action === undisturbedAction;
    const initialActionCount = actionCount;
    const check = () => {
      textChecker.expectFieldsUnchanged(piece.field);
      if (isUndoOrRedoDone(direction, action, piece)) {
        if (textChecker.isPieceReplaced(piece, piece.alternativeText)) {
          textChecker.updateReplacedPiece(piece);
          return;
        }
        // If the user has typed at the same position, the restored text may be before or after the
        // typed text.
        const isRestoredNearby = textChecker.isChangedPieceReplaced(piece, piece.alternativeText);
        expect(isRestoredNearby ? "back" : piece.field.text).toBe("back");
        pieces.delete(action);
      } else {
        textChecker.expectFieldsUnchanged();
        expect(mustSucceed && actionCount === initialActionCount).toBe(false);
      }
    };
    nextCheck = { check };
    pendingWork.push(direction < 0 ? tracker.performUndo() : tracker.performRedo());
    nextCheck = defaultCheck;
  }

  /**
   * Simulates the time that the user speaks. In a slow host app, also waits until the previous
   * transcript has been reported, because users don't dictate faster than that.
   */
  async function waitForSpeech(durationMs: number): Promise<void> {
    const isSlow = reportDelay > 150;
    lastSpokenAt = Math.max(Date.now() + durationMs, isSlow ? lastSpokenAt + 3 * reportDelay : 0);
    await new Promise((resolve) => setTimeout(resolve, lastSpokenAt - Date.now()));
  }

  async function compose(keys: string, isCancelled: boolean): Promise<void> {
    await engine.initialize(createKeyboardEntry("ko-KR:dubeolsik"));
    const keyPresses = [...keys].map((key) =>
      input.typeInFocusedField(() => engine.processChar(key)),
    );
    if (isCancelled) keyPresses.push(input.typeInFocusedField(() => engine.processEscape()));
    await Promise.all([...keyPresses, engine.deactivate()]);
    // Committing a composed word must delete the undo history.
    if (!isCancelled) expect(tracker.getState().contextStack).toEqual([]);
  }

  const toTextOffset = ({ text }: FakeTextFieldWithIds, thousandths: number) => {
    const characters = [...splitGraphemes(text)];
    return characters.slice(0, Math.round((thousandths * characters.length) / 1000)).join("")
      .length;
  };

  const actionHandlers: {
    [Kind in UserAction["kind"]]: (action: Extract<UserAction, { kind: Kind }>) => void;
  } = {
    dictate({ text, speakingMs }) {
      pendingWork.push(
        (async () => {
          await beginDictation(getContextSnapshot(await input.getInputContext()));
          await waitForSpeech(speakingMs);
          insertText(text);
        })(),
      );
    },
    rewrite({ text, speakingMs }) {
      pendingWork.push(
        (async () => {
          const rewriteTarget = await startRewrite();
          await waitForSpeech(speakingMs);
          // Skip the rewrite if a text change or another dictation has cancelled it in the
          // meantime.
          const { status, field } = useDictation.getState();
          const isWanted = status === RECORDING && field === rewriteTarget?.field;
          if (rewriteTarget && isWanted) rewrite(rewriteTarget.piece, text, rewriteTarget.field);
        })(),
      );
    },
    undo: () => undoOrRedo(-1),
    redo: () => undoOrRedo(1),
    compose({ keys, isCancelled }) {
      pendingWork.push(compose(keys, isCancelled));
    },
    type({ text }) {
      const applyChange = () => (text ? input.insertText(text) : input.deleteBackward(1));
      pendingWork.push(input.edit("typing", applyChange));
    },
    select({ from, to }) {
      const field = getFocusedField();
      const [start, end] = [toTextOffset(field, from), toTextOffset(field, to)].sort(
        (a, b) => a - b,
      );
      field.select(start ?? 0, end ?? 0);
      phone.hostField.onHostTextDidChange();
    },
    changeInHost({ from, to, text }) {
      const field = getFocusedField();
      const [start = 0, end = 0] = [toTextOffset(field, from), toTextOffset(field, to)].sort(
        (a, b) => a - b,
      );
      if (
        !textChecker.canSimulateUserChange(
          field.characterIds.slice(Math.max(0, start - 1), end + 1),
          field,
        )
      )
        return;
      phone.hostField.onHostTextWillChange();
      textChecker.simulateUserChange(field, start, end, text);
      phone.hostField.onHostTextDidChange();
    },
    goTo({ field }) {
      phone.focusField(fields[field] ?? fields[0]);
    },
  };

  phone.focusField(fields[0]);
  tracker.startMonitoring(() => {
    tracker.resetState();
    useDictation.setState({ status: IDLE });
  });
  await advanceTime(2000);
  let lastTapTime = 0;
  for (const [delayMs, action] of steps) {
    // Users need some time to move from the text to another field or a menu, especially in a slow
    // host app.
    const needsNavigation = action.kind === "changeInHost" || action.kind === "goTo";
    await advanceTime(
      Math.max(delayMs, needsNavigation ? lastTapTime + 350 + 2 * reportDelay - Date.now() : 0),
    );
    if (needsNavigation || action.kind === "select") lastTapTime = Date.now();
    if (failures.length > 0) throw failures[0];
    actionCount++;
    (actionHandlers[action.kind] as (action: UserAction) => void)(action);
    if (action.kind !== "undo") undisturbedAction = null;
  }
  await runTimersUntil(Promise.all(pendingWork));
  tracker.stopMonitoring();
  if (failures.length > 0) throw failures[0];
}

fuzz(
  "undoing a transcript never changes any other text in the field",
  { fullRuns: 10_000, quickRuns: 150 },
  async () => {
    // Start the engine before installing the fake timers, because it needs the real clock.
    await startLibrime();
    vi.useFakeTimers({ now: 1_000_000 });
    return fc.asyncProperty(fuzzRunArbitrary, runActions).afterEach(deletePhoneFolders);
  },
);
