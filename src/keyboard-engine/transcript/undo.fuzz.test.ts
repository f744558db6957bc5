import fc from "fast-check";
import { splitGraphemes } from "unicode-segmenter/grapheme";
import { expect, vi } from "vitest";
import { startLibrime } from "../../../phone/process/composing/startLibrime";
import { typingPage } from "../../../phone/process/keyboardsOf";
import { FakeTextFieldWithIds } from "../../../phone/testing/FakeTextFieldWithIds";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { fuzz } from "../../../phone/testing/fuzz";
import { TestPhone } from "../../../phone/testing/phone";
import { removePhones } from "../../../phone/testing/removePhones";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import type { ContextSnapshot } from "../host/contextSnapshot";
import { type Act, type Run, runs } from "./testing/runs";
import { type Piece, TextLedger } from "./testing/TextLedger";
import type { ContextAction } from "./trackedTranscriptState";

const { IDLE, RECORDING, SUCCESS } = VoiceRecorderStatusEnum;

async function play({ textWindow, reportDelay, habit, texts, steps }: Run): Promise<void> {
  const phone = new TestPhone({ textWindow, reportDelay });
  const app = await phone.run("keyboard", async () => ({
    ...(await import("../composition/inputMethodEngineService")),
    ...(await import("../host/contextSnapshot")),
    ...(await import("../host/keyboardInputService")),
    ...(await import("../../services/voice/dictation")),
    ...(await import("./transcriptTrackerService")),
  }));
  const { getContextSnapshot, useDictation } = app;
  const [input, tracker] = [app.keyboardInputService, app.transcriptTrackerService];
  const engine = app.inputMethodEngineService;
  const begin = async (shown: ContextSnapshot) => {
    const { contextSnapshot: field } = await tracker.parsePendingSnapshot(shown);
    useDictation.setState({ status: RECORDING, field });
    return field;
  };
  const fields = [
    new FakeTextFieldWithIds("com.example.notes", habit),
    new FakeTextFieldWithIds("com.example.notes"),
    new FakeTextFieldWithIds("com.example.chat"),
  ] as const;
  fields.forEach((field, index) => {
    field.replace(0, 0, texts[index] ?? "");
  });
  const ledger = new TextLedger(fields);
  const pieces = new WeakMap<ContextAction, Piece>();
  const focused = () => phone.field.target as FakeTextFieldWithIds;
  const failures: unknown[] = [];
  const running: Promise<unknown>[] = [];
  /** Nobody has done anything since that text was written. */
  let fresh: ContextAction | null = null;
  let acts = 0;
  let spokenAt = 0;

  /** Where the keyboard writes the dictated text, and over what. */
  let target: Piece | null = null;
  let dictated: string | undefined;
  for (const field of fields) {
    const replace = field.replace.bind(field);
    field.replace = (start, end, text) => {
      if (text && text === dictated) target = ledger.piece(field, start, end);
      replace(start, end, text);
    };
  }

  /** How to look at what the next edit has done. */
  const nothing = { text: undefined, check: () => ledger.expectUnchanged() };
  let look: { text?: string; check(): void } = nothing;
  const edit = input.edit.bind(input);
  input.edit = (author, make) => {
    const { text, check } = look;
    look = nothing;
    return edit(author, async () => {
      ledger.begin();
      [dictated, target] = [text, null];
      try {
        return await make();
      } finally {
        try {
          if (author === "dictation") check();
        } catch (error) {
          failures.push(error);
        }
        ledger.end();
      }
    });
  };

  /** By the history; when that was dropped meanwhile, by the text. */
  function isStepDone(by: 1 | -1, action: ContextAction, piece: Piece): boolean {
    const { contextStack, currentIndex } = tracker.getState();
    const index = contextStack.indexOf(action);
    return index < 0 ? ledger.isReplaced(piece, piece.other) : index <= currentIndex === by > 0;
  }

  /** A text that was written, or put in place of another, can be taken back from then on. */
  function note(piece: Piece, isQuiet: boolean): void {
    ledger.replace(piece);
    const action = tracker.getCurrentContextAction();
    if (!action || pieces.has(action)) return;
    pieces.set(action, piece);
    // What a field has made of a text can be seen only at rest, and not beyond the window.
    const isSeen = isQuiet && piece.text.length + 5 < textWindow;
    if (piece.field.habit !== "none" && !isSeen) return;
    const { insertedText, beforeSnapshot } = action;
    expect([insertedText, beforeSnapshot.selectedText]).toEqual([piece.text, piece.other]);
    if (isQuiet) fresh = action;
  }

  function write(text: string): void {
    const before = acts;
    const check = () => {
      ledger.expectUnchanged(target?.field);
      if (!target) return;
      expect(ledger.isReplaced(target, text)).toBe(true);
      note(target, before === acts);
    };
    look = { text, check };
    useDictation.setState({ status: SUCCESS });
    running.push(tracker.insertText(text));
  }

  /** Of what is selected, else of what was dictated last. */
  async function startRewrite(): Promise<{ piece: Piece; field: ContextSnapshot } | null> {
    const field = focused();
    const snapshot = getContextSnapshot(await input.getInputContext());
    const last = tracker.getCurrentContextAction();
    const piece =
      field.text.slice(field.start, field.end) === snapshot.selectedText && snapshot.selectedText
        ? ledger.piece(field, field.start, field.end)
        : last && pieces.get(last);
    if (!piece || focused() !== piece.field) return null;
    const known = snapshot.selectedText ? snapshot : last?.afterSnapshot;
    if (known?.selectedText !== piece.text) return null;
    return { piece, field: await begin(known) };
  }

  function rewrite(old: Piece, text: string, snapshot: ContextSnapshot): void {
    const before = acts;
    const check = () => {
      ledger.expectUnchanged(target?.field ?? old.field);
      // The same words once more, in another field, leave the old ones as they were.
      if ((!target || target.field === old.field) && ledger.isReplaced(old, text)) {
        // What is taken back later is another piece than the one that it has replaced.
        note(ledger.copy(old), before === acts);
      } else {
        ledger.expectUnchanged();
      }
    };
    look = { text, check };
    useDictation.setState({ status: SUCCESS });
    running.push(tracker.replaceText(old.text, text, snapshot));
  }

  function step(by: 1 | -1): void {
    const action = by < 0 ? tracker.getCurrentContextAction() : tracker.getNextContextAction();
    const piece = action && pieces.get(action);
    if (!action || !piece) return;
    const isFresh = by < 0 && action === fresh;
    const before = acts;
    const check = () => {
      ledger.expectUnchanged(piece.field);
      if (isStepDone(by, action, piece)) {
        if (ledger.isReplaced(piece, piece.other)) {
          ledger.replace(piece);
          return;
        }
        // Somebody has written in its very place: on which side it comes back, nobody can say.
        const isBack = piece.text === "" && ledger.isInserted(piece.field, piece.other);
        expect(isBack ? "back" : piece.field.text).toBe("back");
        pieces.delete(action);
      } else {
        ledger.expectUnchanged();
        expect(isFresh && acts === before).toBe(false);
      }
    };
    look = { check };
    running.push(by < 0 ? tracker.performUndo() : tracker.performRedo());
    look = nothing;
  }

  /** Nobody says two texts in the time in which a slow host tells of one. */
  async function speak(time: number): Promise<void> {
    const isSlow = reportDelay > 150;
    spokenAt = Math.max(Date.now() + time, isSlow ? spokenAt + 3 * reportDelay : 0);
    await new Promise((resolve) => setTimeout(resolve, spokenAt - Date.now()));
  }

  async function compose(keys: string, isTakenBack: boolean): Promise<void> {
    await engine.initialize(typingPage("ko-KR:dubeolsik"));
    const touches = [...keys].map((key) => input.type(() => engine.processChar(key)));
    if (isTakenBack) touches.push(input.type(() => engine.processEscape()));
    await Promise.all([...touches, engine.leave()]);
    // What stands behind it now is the person's.
    if (!isTakenBack) expect(tracker.getState().contextStack).toEqual([]);
  }

  const placeIn = ({ text }: FakeTextFieldWithIds, thousandths: number) => {
    const characters = [...splitGraphemes(text)];
    return characters.slice(0, Math.round((thousandths * characters.length) / 1000)).join("")
      .length;
  };

  const does: { [Kind in Act["does"]]: (act: Extract<Act, { does: Kind }>) => void } = {
    dictate({ text, speaks }) {
      running.push(
        (async () => {
          await begin(getContextSnapshot(await input.getInputContext()));
          await speak(speaks);
          write(text);
        })(),
      );
    },
    rewrite({ text, speaks }) {
      running.push(
        (async () => {
          const started = await startRewrite();
          await speak(speaks);
          // A change of the text, or another dictation, has ended it.
          const { status, field } = useDictation.getState();
          const isWanted = status === RECORDING && field === started?.field;
          if (started && isWanted) rewrite(started.piece, text, started.field);
        })(),
      );
    },
    undo: () => step(-1),
    redo: () => step(1),
    compose({ keys, isTakenBack }) {
      running.push(compose(keys, isTakenBack));
    },
    type({ text }) {
      const change = () => (text ? input.insertText(text) : input.deleteBackward(1));
      running.push(input.edit("typing", change));
    },
    select({ from, to }) {
      const field = focused();
      const [start, end] = [placeIn(field, from), placeIn(field, to)].sort((a, b) => a - b);
      field.select(start ?? 0, end ?? 0);
      phone.field.hostDidChange();
    },
    changeInHost({ from, to, text }) {
      const field = focused();
      const [start = 0, end = 0] = [placeIn(field, from), placeIn(field, to)].sort((a, b) => a - b);
      if (!ledger.canChange(field.ids.slice(Math.max(0, start - 1), end + 1), field)) return;
      phone.field.hostWillChange();
      ledger.change(field, start, end, text);
      phone.field.hostDidChange();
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
  let tappedAt = 0;
  for (const [pause, act] of steps) {
    // Nobody has found another field, or a menu, so soon after touching the text. An app that
    // is busy tells late, and opens them late.
    const isFar = act.does === "changeInHost" || act.does === "goTo";
    await advanceTime(Math.max(pause, isFar ? tappedAt + 350 + 2 * reportDelay - Date.now() : 0));
    if (isFar || act.does === "select") tappedAt = Date.now();
    if (failures.length > 0) throw failures[0];
    acts++;
    (does[act.does] as (act: Act) => void)(act);
    if (act.does !== "undo") fresh = null;
  }
  await runTimersUntil(Promise.all(running));
  tracker.stopMonitoring();
  if (failures.length > 0) throw failures[0];
}

fuzz(
  "takes back what was dictated, and nothing of the person's",
  { all: 10_000, share: 150 },
  async () => {
    // By the real clock.
    await startLibrime();
    vi.useFakeTimers({ now: 1_000_000 });
    return fc.asyncProperty(runs, play).afterEach(removePhones);
  },
);
