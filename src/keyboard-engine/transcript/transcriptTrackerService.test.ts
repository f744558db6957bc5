import { beforeEach, expect, it, vi } from "vitest";
import { FakeTextField } from "../../../phone/testing/FakeTextField";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { TestPhone } from "../../../phone/testing/phone";

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  return () => vi.useRealTimers();
});

async function start(text = "", settings = {}) {
  const phone = new TestPhone(settings);
  const { transcriptTrackerService, keyboardInputService } = await phone.run(
    "keyboard",
    async () => ({
      ...(await import("./transcriptTrackerService")),
      ...(await import("../host/keyboardInputService")),
    }),
  );
  phone.focusText(text);
  return { phone, tracker: transcriptTrackerService, input: keyboardInputService };
}

type Tracker = Awaited<ReturnType<typeof start>>["tracker"];

/** The tracked texts, the last applied one in brackets. */
function history(tracker: Tracker): string {
  const { contextStack, currentIndex } = tracker.getState();
  return contextStack
    .map(({ insertedText }, index) => (index === currentIndex ? `[${insertedText}]` : insertedText))
    .join(" ");
}

it("keeps one dictation with its rewrites, and drops what was undone before the next", async () => {
  const { phone, tracker } = await start("> ");
  const seen: string[] = [];
  const look = async (edit: Promise<unknown>) => {
    await runTimersUntil(edit);
    seen.push(`${phone.text.text} ${history(tracker)}`);
  };
  const rewrite = (text: string) => {
    const snapshot = tracker.getCurrentContextAction()?.afterSnapshot;
    return tracker.replaceText(snapshot?.selectedText ?? "", text, snapshot);
  };
  await look(tracker.insertText("a"));
  await look(rewrite("b"));
  await look(rewrite("c"));
  await look(rewrite("c"));
  await look(tracker.performUndo());
  await look(tracker.performUndo());
  await look(tracker.performRedo());
  await look(rewrite("d"));
  await look(tracker.insertText("e"));
  await look(tracker.performUndo());
  expect(seen).toEqual([
    "> a [a]",
    "> b a [b]",
    "> c a b [c]",
    "> c a b [c]",
    "> b a [b] c",
    "> a [a] b c",
    "> b a [b] c",
    "> d a b [d]",
    "> de [e]",
    "> d e",
  ]);
});

it("leaves the field alone when a rewrite cannot find its text", async () => {
  const { phone, tracker } = await start("one two");
  const gone = { ...(await snapshotOf(phone)), selectedText: "three", fullText: "one two three" };
  expect(await runTimersUntil(tracker.replaceText("three", "four", gone))).toBe(false);
  expect([phone.text.text, history(tracker)]).toEqual(["one two", ""]);
});

async function snapshotOf(phone: TestPhone) {
  const { getContextSnapshot } = await import("../host/contextSnapshot");
  return getContextSnapshot(phone.field.context());
}

it("replaces a selection although the host is slow to tell that it is gone", async () => {
  const { phone, tracker } = await start("", { reportDelay: 400 });
  phone.hostWrites("one two three", 4, 7);
  await advanceTime(400);
  await runTimersUntil(tracker.replaceText("two", "2", await snapshotOf(phone)));
  expect(phone.text.text).toBe("one 2 three");
});

it("brings back what a dictation has replaced, also when a busy host tells a change without text", async () => {
  const { phone, tracker } = await start("", { reportDelay: 60 });
  phone.hostWrites("one two", 4, 7);
  await advanceTime(100);
  const written = tracker.insertText("2");
  await advanceTime(10);
  phone.emit("keyboard", "onTextDidChange", {});
  await runTimersUntil(written);
  await runTimersUntil(tracker.performUndo());
  expect(phone.text.text).toBe("one two");
});

it("works in a host that never tells its text", async () => {
  const { phone, tracker } = await start("one  two", { textWindow: 0 });
  phone.hostWrites("one  two", 4);
  await runTimersUntil(tracker.insertText("🙂 and"));
  await runTimersUntil(tracker.performUndo());
  expect(phone.text.text).toBe("one  two");
  await runTimersUntil(tracker.performRedo());
  expect(phone.text.text).toBe("one 🙂 and two");
  const changed = vi.fn();
  tracker.startMonitoring(changed);
  await advanceTime(3000);
  expect(changed).not.toHaveBeenCalled();
  tracker.stopMonitoring();
});

it("takes a rewrite back only in the app where it was made", async () => {
  const { phone, tracker } = await start("old");
  const snapshot = { ...(await snapshotOf(phone)), textBeforeCursor: "", selectedText: "old" };
  await runTimersUntil(tracker.replaceText("old", "new", snapshot));
  const chat = new FakeTextField("com.example.chat");
  phone.focusField(chat);
  await advanceTime(10);
  await runTimersUntil(tracker.performUndo());
  phone.focusField(phone.text);
  await advanceTime(10);
  await runTimersUntil(tracker.performUndo());
  expect([chat.text, phone.text.text]).toEqual(["", "old"]);
});

it("writes where the focus is when the text arrives, and takes it back there", async () => {
  const { phone, tracker } = await start("one ");
  await runTimersUntil(tracker.parsePendingSnapshot(await snapshotOf(phone)));
  const other = new FakeTextField("com.example.notes");
  other.replace(0, 0, "two ");
  phone.focusField(other);
  await advanceTime(10);
  await runTimersUntil(tracker.insertText("three"));
  expect([phone.text.text, other.text]).toEqual(["one ", "two three"]);
  await runTimersUntil(tracker.performUndo());
  expect([phone.text.text, other.text]).toEqual(["one ", "two "]);
});

it("writes into a password only what was begun there, and keeps nothing of it", async () => {
  const { phone, tracker } = await start();
  await runTimersUntil(tracker.parsePendingSnapshot(await snapshotOf(phone)));
  const password = new FakeTextField("com.example.notes", 7);
  password.replace(0, 0, "geheim");
  phone.focusField(password);
  await advanceTime(10);
  await runTimersUntil(tracker.insertText("note"));
  expect(password.text).toBe("geheim");
  await runTimersUntil(tracker.parsePendingSnapshot(await snapshotOf(phone)));
  await runTimersUntil(tracker.insertText("word"));
  expect(password.text).toBe("geheimword");
  expect(tracker.getState()).toEqual({ contextStack: [], currentIndex: -1 });
});

it("forgets what was dictated into a field that becomes a password field", async () => {
  const { phone, tracker } = await start();
  await runTimersUntil(tracker.insertText("Open "));
  phone.text.keyboardType = 7;
  phone.hostWrites("Open sesame");
  await advanceTime(10);
  expect(tracker.getState().contextStack).toEqual([]);
});

it.each([
  ["offers Redo in an empty field after each time the keyboard was hidden", "", [50, 50], true],
  ["offers no Redo in an empty field a minute after the keyboard was hidden", "", [70], false],
  ["offers Redo in a field with text whenever the keyboard returns", "Hi ", [70], true],
])("%s", async (...row) => {
  const [_, text, secondsHidden, isOffered] = row;
  const { phone, tracker, input } = await start(text);
  await runTimersUntil(tracker.insertText("Nora"));
  await runTimersUntil(tracker.performUndo());
  await runTimersUntil(input.waitForHost());
  const field = phone.text;
  for (const seconds of secondsHidden) {
    phone.blurField();
    await advanceTime(seconds * 1000);
    phone.focusField(field);
    await advanceTime(100);
  }
  expect(tracker.canRedo()).toBe(isOffered);
});

it("lets a dictation wait for a running undo, and no second undo begin", async () => {
  const { phone, tracker } = await start();
  await runTimersUntil(tracker.insertText("a"));
  const undo = tracker.performUndo();
  const second = tracker.performUndo();
  const next = tracker.insertText("b");
  await runTimersUntil(Promise.all([undo, second, next]));
  expect([phone.text.text, history(tracker)]).toEqual(["b", "[b]"]);
});

it("forgets no step when the history begins anew during an undo", async () => {
  const { tracker } = await start();
  await runTimersUntil(tracker.insertText("a"));
  const undo = tracker.performUndo();
  tracker.resetState();
  await runTimersUntil(undo);
  expect(tracker.getState().currentIndex).toBe(-1);
});

it("waits for the host only after a long deletion", async () => {
  const { tracker } = await start();
  const times = [];
  for (const length of [49, 50]) {
    await runTimersUntil(tracker.insertText("x".repeat(length)));
    await advanceTime(1000);
    const before = Date.now();
    await runTimersUntil(tracker.performUndo());
    times.push(Date.now() - before);
    await advanceTime(1000);
  }
  expect(times[0]).toBeLessThan(5);
  expect(times[1]).toBeGreaterThanOrEqual(100);
});

it("records nothing when the host refuses the text", async () => {
  const error = vi.spyOn(console, "error").mockImplementation(() => {});
  const { phone, tracker } = await start();
  await runTimersUntil(tracker.insertText("a"));
  phone.blurField();
  await runTimersUntil(tracker.insertText("b"));
  expect(history(tracker)).toBe("[a]");
  expect(error).toHaveBeenCalledWith(
    "[TranscriptTracker] Tanscript insert failed",
    expect.any(Error),
  );
});

it("says why there is nothing to undo or redo", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { tracker } = await start();
  await tracker.performUndo();
  await tracker.performRedo();
  await runTimersUntil(tracker.insertText("a"));
  await tracker.performRedo();
  expect(warn.mock.calls.flat()).toEqual([
    "[TranscriptTracker] Undo failed: Stack is empty",
    "[TranscriptTracker] Redo failed: Stack is empty",
    "[TranscriptTracker] Redo failed: Already at stack top",
  ]);
});

it.each([
  ["a typed letter, at once", "insertText", ["x"], 0, 1],
  ["a deletion, at once", "deleteBackward", [1], 0, 1],
  ["the return key, at once", "performReturnAction", [], 0, 1],
  ["not a word that is being composed", "setMarkedText", ["ni", 2, 0], 0, 0],
  ["not a moved caret", "adjustTextPosition", [-1], 5000, 0],
] as const)("notices changes by others: %s", async (_, operation, args, time, times) => {
  const { tracker, input } = await start("one ");
  await runTimersUntil(tracker.insertText("two"));
  const changed = vi.fn();
  tracker.startMonitoring(changed);
  const change = input[operation].bind(input) as (...args: readonly unknown[]) => Promise<void>;
  await runTimersUntil(input.edit("typing", () => change(...args)));
  await advanceTime(time);
  expect(changed).toHaveBeenCalledTimes(times);
  tracker.stopMonitoring();
});

it("notices that a message has been sent although the host says nothing of it", async () => {
  const { phone, tracker } = await start();
  await runTimersUntil(tracker.insertText("See you."));
  const changed = vi.fn();
  tracker.startMonitoring(changed);
  phone.text.replace(0, phone.text.text.length, "");
  await advanceTime(2100);
  expect(changed).toHaveBeenCalled();
  tracker.stopMonitoring();
});

it("notices what the host changes, once it has reported it, and nothing after the end", async () => {
  const { phone, tracker } = await start("one ");
  await runTimersUntil(tracker.insertText("two"));
  const changed = vi.fn();
  tracker.startMonitoring(() => {
    tracker.stopMonitoring();
    changed();
  });
  tracker.startMonitoring(changed);
  await advanceTime(1500);
  phone.hostWrites("something else");
  await advanceTime(400);
  expect(changed).not.toHaveBeenCalled();
  await advanceTime(200);
  expect(changed).toHaveBeenCalled();
  tracker.stopMonitoring();
  changed.mockClear();
  phone.hostWrites("and else");
  await advanceTime(3000);
  expect(changed).not.toHaveBeenCalled();
});
