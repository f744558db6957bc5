// @vitest-environment jsdom
import { splitGraphemes } from "unicode-segmenter/grapheme";
import { expect, it, vi } from "vitest";
import { finish, pass } from "../../../phone/testing/fakeTime";
import { mountHook } from "../../../phone/testing/mountHook";
import { TestPhone } from "../../../phone/testing/phone";

const RUNS = 2000;
/** Another one makes other runs: `SEED=12345 npx vitest …` */
const FIRST_SEED = Number(process.env.SEED ?? 1);

// The writer's characters differ from the dictated ones, so that a lost one is found out.
const WRITTEN = ["und", "så", "cafe\u0301", "שלום", "👩‍👩‍👧", "🇩🇪", "o\u0308l", "ja", "x", "👍🏽"];
const SPOKEN = [
  "THE",
  "A",
  "FOX",
  "E\u0301TE\u0301",
  "مرحبا",
  "🦊",
  "👨‍🌾",
  "🇫🇷",
  "12",
  "\u0301K",
  "\u200d🐈",
];
const GAPS = [" ", " ", " ", " ", "", "\n", "\n\n"];

/** The characters of a text that are left when those of another are taken away. */
function without(text: string, taken: string): string {
  const gone = [...taken];
  return [...text]
    .filter((character) => {
      const index = gone.indexOf(character);
      if (index >= 0) gone.splice(index, 1);
      return index < 0;
    })
    .join("");
}

function createRandom(seed: number) {
  let state = seed;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const upTo = (limit: number) => Math.floor(next() * (limit + 1));
  const oneOf = <Item>(items: readonly Item[]) => items[upTo(items.length - 1)] as Item;
  const words = (from: readonly string[], count: number) =>
    Array.from({ length: count }, () => oneOf(from) + oneOf(GAPS)).join("");
  return { upTo, oneOf, words };
}

async function startKeyboard() {
  const phone = new TestPhone();
  const keyboard = await phone.run("keyboard", async () => ({
    ...(await import("../../foundation/native/stored/voiceEnums")),
    ...(await import("../../services/voice/voiceRecorderStore")),
    ...(await import("../host/keyboardInputService")),
    ...(await import("./trackedTranscriptState")),
    ...(await import("./useInitTrackedTranscript")),
  }));
  vi.useFakeTimers({ now: 1_000_000 });
  // The keyboard says so when a text has gone out of sight, which happens often here.
  vi.spyOn(console, "warn").mockImplementation(() => {});
  phone.focusText();
  mountHook(keyboard.useInitTrackedTranscript);
  return { phone, keyboard };
}

/** A text that the keyboard has put in place of another. */
interface Edit {
  at: number;
  old: string;
  put: string;
}

/** Someone who dictates, types and changes their mind. After each step the text must be right. */
function createWriter(
  { phone, keyboard }: Awaited<ReturnType<typeof startKeyboard>>,
  seed: number,
) {
  const { upTo, oneOf, words } = createRandom(seed);
  const { trackedTranscriptActions: actions, useTrackedTranscriptState: history } = keyboard;
  const field = phone.text;
  const textWindow = oneOf([60, 10_000]);

  // The model: the first `applied` edits stand in the text, the others can be redone.
  let edits: Edit[] = [];
  let applied = 0;
  /** The text was changed by the host: the keyboard may know that or not. */
  let isTouched = false;
  /** The caret was so far away that the keyboard may have lost sight of its edits. */
  let wasFar = false;

  /** Whether the caret is so far from a text that a short window may not show it. */
  const isFar = (at: number, text: string) =>
    textWindow < 100 && (field.start < at - 50 || field.end > at + text.length + 50);

  const forget = () => {
    actions.resetTrackedTranscript();
    edits = [];
    applied = 0;
    isTouched = false;
  };

  const place = () => {
    const characters = [...splitGraphemes(field.text)];
    return characters.slice(0, upTo(characters.length)).join("").length;
  };

  const select = async (start: number, end: number) => {
    field.select(start, end);
    phone.field.hostDidChange();
    const last = edits[applied - 1];
    const next = edits[0];
    if (last ? isFar(last.at, last.put) : next && isFar(next.at, next.old)) wasFar = true;
    await pass(50);
  };

  /** Does what must put one text in place of another, and looks whether it did. */
  const exchange = async ({ at, old, put }: Edit, run: () => Promise<unknown>) => {
    const { text } = field;
    const isSure = !isTouched && !isFar(at, old);
    await run();
    if (isTouched) {
      // How much of the old text was still there is open; nothing else may be gone. Of a
      // text longer than the window the keyboard sees only the end.
      const gone = without(without(text + put, field.text), old);
      if (old.length < textWindow) expect(gone).toBe("");
      forget();
      return null;
    }
    const right = text.slice(0, at) + put + text.slice(at + old.length);
    if (isSure || field.text === right) {
      expect(field.text).toBe(right);
      expect(field.end).toBe(at + put.length);
      return true;
    }
    // Out of sight, the old text stays, and the new one comes in somewhere.
    const caret = field.end - put.length;
    expect(field.text.slice(0, caret) + field.text.slice(field.end)).toBe(text);
    return false;
  };

  const speak = async (mode: "TRANSCRIPT" | "COMMAND", refinedText: string, context: object) => {
    const { RECORDING, SUCCESS } = keyboard.VoiceRecorderStatusEnum;
    await finish(actions.updatePendingSnapshot(context));
    keyboard.useVoiceRecorderState.setState({ status: RECORDING });
    await pass(500 + upTo(1500));
    const isWritten = new Promise<void>((resolve) => {
      const stop = history.subscribe(({ contextStack, pendingSnapshot }) => {
        if (pendingSnapshot || contextStack.at(-1)?.insertedText !== refinedText) return;
        stop();
        resolve();
      });
    });
    keyboard.useVoiceRecorderState.setState({
      timestamp: Date.now(),
      status: SUCCESS,
      sessionMode: keyboard.VoiceSessionModeEnum[mode],
      refinedText,
      audioId: `${seed} ${Date.now()}`,
    });
    await finish(isWritten);
  };

  const context = () => finish(keyboard.keyboardInputService.getInputContext());
  const speech = () =>
    oneOf([
      () => words(SPOKEN, 1 + upTo(3)),
      () => words(SPOKEN, 1 + upTo(40)),
      // "No, no, no" makes it hard to tell one place from another.
      () => `${oneOf(SPOKEN)} `.repeat(2 + upTo(4)),
    ])();

  const steps = {
    async dictate() {
      const { text, start, end } = field;
      const at = start === end ? behindPair(text, start) : start;
      const edit = { at, old: text.slice(at, Math.max(at, end)), put: speech() };
      isTouched = false;
      await exchange(edit, async () => speak("TRANSCRIPT", edit.put, await context()));
      edits = [edit];
      applied = 1;
      wasFar = false;
    },

    async rewriteSelection() {
      const [at, end] = [place(), place()].sort((a, b) => a - b) as [number, number];
      const edit = { at, old: field.text.slice(at, end), put: speech() };
      if (!edit.old.trim()) return;
      await select(at, end);
      const wasTouched = isTouched;
      isTouched = false;
      await exchange(edit, async () => speak("COMMAND", edit.put, await context()));
      isTouched = wasTouched;
      edits = [...edits.slice(0, applied), edit];
      applied = edits.length;
    },

    async rewriteLast() {
      const last = edits[applied - 1];
      const action = history.getState().contextStack[applied - 1];
      if (!last || !action) return;
      const { selectedText, textBeforeCursor, textAfterCursor } = action.afterSnapshot;
      const edit = { at: last.at, old: last.put, put: speech() };
      const isReplaced = await exchange(edit, async () =>
        speak("COMMAND", edit.put, {
          ...(await context()),
          selectedText,
          textBeforeCursor,
          textAfterCursor,
        }),
      );
      if (isReplaced === null) return;
      edits = isReplaced
        ? [...edits.slice(0, applied), edit]
        : [{ ...edit, at: field.end - edit.put.length, old: "" }];
      applied = edits.length;
    },

    async undo() {
      const last = edits[applied - 1];
      if (!last) return;
      const { at, old, put } = last;
      const undone = { at, old: put, put: old };
      if (await exchange(undone, () => finish(actions.undoTrackedTranscript()))) applied--;
      else forget();
    },

    async redo() {
      const next = edits[applied];
      if (!next) return;
      if (await exchange(next, () => finish(actions.redoTrackedTranscript()))) applied++;
      else forget();
    },

    async type() {
      const { keyboardInputService } = keyboard;
      await finish(
        keyboardInputService.edit(
          "typing",
          oneOf([
            () => keyboardInputService.insertText(oneOf(WRITTEN)),
            () => keyboardInputService.deleteBackward(1),
          ]),
        ),
      );
      await pass(50);
      edits = [];
      applied = 0;
      isTouched = false;
    },

    async tap() {
      const caret = place();
      await select(caret, caret);
    },

    async slide() {
      const { keyboardInputService: input } = keyboard;
      await finish(input.edit("typing", () => input.adjustTextPosition(upTo(20) - 10)));
      await pass(50);
    },

    async editInHost() {
      const [start, end] = [place(), place()].sort((a, b) => a - b) as [number, number];
      const { text } = field;
      phone.hostWrites(text.slice(0, start) + words(WRITTEN, upTo(3)) + text.slice(end), start);
      isTouched = edits.length > 0;
      await pass(oneOf([upTo(400), 2500]));
    },

    wait: () => pass(upTo(3000)),
  };

  return {
    async start() {
      await pass(1000);
      phone.settings.change({ textWindow });
      phone.hostWrites(words(WRITTEN, upTo(oneOf([5, 60]))));
      await pass(50);
      forget();
      await steps.tap();
    },

    async step(log: string[]) {
      phone.settings.change({ reportDelay: upTo(40) });
      const step = oneOf(STEPS);
      log.push(step);
      await steps[step]();
      const { contextStack, currentIndex } = history.getState();
      if (contextStack.length < edits.length && (isTouched || wasFar)) {
        edits = edits.slice(edits.length - contextStack.length);
        applied = currentIndex + 1;
        if (edits.length === 0) isTouched = false;
      }
      expect([contextStack.length, currentIndex]).toEqual([edits.length, applied - 1]);
    },
  };
}

const STEPS = [
  "dictate",
  "dictate",
  "rewriteSelection",
  "rewriteLast",
  "undo",
  "undo",
  "undo",
  "redo",
  "redo",
  "type",
  "tap",
  "slide",
  "editInHost",
  "wait",
] as const;

/** An edit divides no character of two units. */
function behindPair(text: string, position: number): number {
  const unit = text.charCodeAt(position);
  return position > 0 && unit >= 0xdc00 && unit <= 0xdfff ? position + 1 : position;
}

it(`touches no character but the keyboard's own in ${RUNS} random runs`, async () => {
  const keyboard = await startKeyboard();
  for (let seed = FIRST_SEED; seed < FIRST_SEED + RUNS; seed++) {
    const writer = createWriter(keyboard, seed);
    const steps: string[] = [];
    try {
      await writer.start();
      while (steps.length < 12) await writer.step(steps);
    } catch (error) {
      throw new Error(`The run with SEED=${seed} failed in: ${steps.join(", ")}`, {
        cause: error,
      });
    }
  }
}, 60_000);
