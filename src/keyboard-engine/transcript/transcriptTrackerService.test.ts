import { beforeEach, expect, it, vi } from "vitest";
import { FakeTextField } from "../../../phone/testing/FakeTextField";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { TestPhone } from "../../../phone/testing/TestPhone";

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  return () => vi.useRealTimers();
});

async function openTracker(text = "", settings = {}) {
  const phone = new TestPhone(settings);
  const { transcriptTrackerService, keyboardInputService } = await phone.loadInApp(
    "keyboard",
    async () => ({
      ...(await import("./transcriptTrackerService")),
      ...(await import("../host/keyboardInputService")),
    }),
  );
  phone.focusTextField(text);
  return { phone, tracker: transcriptTrackerService, input: keyboardInputService };
}

type Tracker = Awaited<ReturnType<typeof openTracker>>["tracker"];

/** Returns the texts in the undo history. Brackets mark the text that is currently in the field. */
function formatHistory(tracker: Tracker): string {
  const { contextStack, currentIndex } = tracker.getState();
  return contextStack
    .map(({ insertedText }, index) => (index === currentIndex ? `[${insertedText}]` : insertedText))
    .join(" ");
}

it("undoes and redoes rewrites, and clears the redo stack after a new edit", async () => {
  const { phone, tracker } = await openTracker("> ");
  const results: string[] = [];
  const recordResult = async (edit: Promise<unknown>) => {
    await runTimersUntil(edit);
    results.push(`${phone.textField.text} ${formatHistory(tracker)}`);
  };
  const rewrite = (text: string) => {
    const snapshot = tracker.getCurrentContextAction()?.afterSnapshot;
    return tracker.replaceText(snapshot?.selectedText ?? "", text, snapshot);
  };
  await recordResult(tracker.insertText("a"));
  await recordResult(rewrite("b"));
  await recordResult(rewrite("c"));
  await recordResult(rewrite("c"));
  await recordResult(tracker.performUndo());
  await recordResult(tracker.performUndo());
  await recordResult(tracker.performRedo());
  await recordResult(rewrite("d"));
  await recordResult(tracker.insertText("e"));
  await recordResult(tracker.performUndo());
  expect(results).toEqual([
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

it("doesn't change the text field if the text to rewrite can't be found", async () => {
  const { phone, tracker } = await openTracker("one two");
  const missingSnapshot = {
    ...(await getSnapshot(phone)),
    selectedText: "three",
    fullText: "one two three",
  };
  expect(await runTimersUntil(tracker.replaceText("three", "four", missingSnapshot))).toBe(false);
  expect([phone.textField.text, formatHistory(tracker)]).toEqual(["one two", ""]);
});

async function getSnapshot(phone: TestPhone) {
  const { getContextSnapshot } = await import("../host/contextSnapshot");
  return getContextSnapshot(phone.hostField.getInputContext());
}

it("rewrites the selected text even if the host app reports changes late", async () => {
  const { phone, tracker } = await openTracker("", { reportDelay: 400 });
  phone.changeHostText("one two three", 4, 7);
  await advanceTime(400);
  await runTimersUntil(tracker.replaceText("two", "2", await getSnapshot(phone)));
  expect(phone.textField.text).toBe("one 2 three");
});

it("undo restores the selected text that a transcript has replaced", async () => {
  const { phone, tracker } = await openTracker("", { reportDelay: 60 });
  phone.changeHostText("one two", 4, 7);
  await advanceTime(100);
  const insertion = tracker.insertText("2");
  await advanceTime(10);
  phone.emit("keyboard", "onTextDidChange", {});
  await runTimersUntil(insertion);
  await runTimersUntil(tracker.performUndo());
  expect(phone.textField.text).toBe("one two");
});

it("undoes and redoes a dictation even if the host app never reports the field's text", async () => {
  const { phone, tracker } = await openTracker("one  two", { textWindow: 0 });
  phone.changeHostText("one  two", 4);
  await runTimersUntil(tracker.insertText("🙂 and"));
  await runTimersUntil(tracker.performUndo());
  expect(phone.textField.text).toBe("one  two");
  await runTimersUntil(tracker.performRedo());
  expect(phone.textField.text).toBe("one 🙂 and two");
  const onTextModified = vi.fn();
  tracker.startMonitoring(onTextModified);
  await advanceTime(3000);
  expect(onTextModified).not.toHaveBeenCalled();
  tracker.stopMonitoring();
});

it("undo doesn't revert a rewrite while a different app has focus", async () => {
  const { phone, tracker } = await openTracker("old");
  const snapshot = { ...(await getSnapshot(phone)), textBeforeCursor: "", selectedText: "old" };
  await runTimersUntil(tracker.replaceText("old", "new", snapshot));
  const chatField = new FakeTextField("com.example.chat");
  phone.focusField(chatField);
  await advanceTime(10);
  await runTimersUntil(tracker.performUndo());
  phone.focusField(phone.textField);
  await advanceTime(10);
  await runTimersUntil(tracker.performUndo());
  expect([chatField.text, phone.textField.text]).toEqual(["", "old"]);
});

it("keeps the undo history until another field gets focus", async () => {
  const { phone, tracker } = await openTracker("one ");
  await runTimersUntil(tracker.insertText("two"));
  await advanceTime(100);
  const onTextModified = vi.fn();
  tracker.startMonitoring(onTextModified);
  // Sends a second focus event for the same field.
  phone.keyboard.show();
  await advanceTime(100);
  expect([tracker.canUndo(), onTextModified.mock.calls]).toEqual([true, []]);
  phone.focusField(new FakeTextField("com.example.notes"));
  await advanceTime(100);
  expect([tracker.canUndo(), onTextModified.mock.calls]).toEqual([false, [[]]]);
  tracker.stopMonitoring();
});

it("inserts the transcript into the newly focused field if the focus changes during a dictation", async () => {
  const { phone, tracker } = await openTracker("one ");
  await runTimersUntil(tracker.parsePendingSnapshot(await getSnapshot(phone)));
  const otherField = new FakeTextField("com.example.notes");
  otherField.replace(0, 0, "two ");
  phone.focusField(otherField);
  await advanceTime(10);
  await runTimersUntil(tracker.insertText("three"));
  expect([phone.textField.text, otherField.text]).toEqual(["one ", "two three"]);
  await runTimersUntil(tracker.performUndo());
  expect([phone.textField.text, otherField.text]).toEqual(["one ", "two "]);
});

it("inserts a transcript into a password field only if the dictation was started there", async () => {
  const { phone, tracker } = await openTracker();
  await runTimersUntil(tracker.parsePendingSnapshot(await getSnapshot(phone)));
  const passwordField = new FakeTextField("com.example.notes", 7);
  passwordField.replace(0, 0, "geheim");
  phone.focusField(passwordField);
  await advanceTime(10);
  await runTimersUntil(tracker.insertText("note"));
  expect(passwordField.text).toBe("geheim");
  await runTimersUntil(tracker.parsePendingSnapshot(await getSnapshot(phone)));
  await runTimersUntil(tracker.insertText("word"));
  expect(passwordField.text).toBe("geheimword");
  expect(tracker.getState()).toEqual({ contextStack: [], currentIndex: -1 });
});

it("clears the undo history when the text field becomes a password field", async () => {
  const { phone, tracker } = await openTracker();
  await runTimersUntil(tracker.insertText("Open "));
  phone.textField.keyboardType = 7;
  phone.changeHostText("Open sesame");
  await advanceTime(10);
  expect(tracker.getState().contextStack).toEqual([]);
});

it.each([
  [
    "offers Redo in an empty field if the keyboard was hidden for less than a minute",
    "",
    [50, 50],
    true,
  ],
  [
    "offers no Redo in an empty field if the keyboard was hidden for more than a minute",
    "",
    [70],
    false,
  ],
  [
    "offers Redo in a field with text, no matter how long the keyboard was hidden",
    "Hi ",
    [70],
    true,
  ],
])("%s", async (...row) => {
  const [_, text, secondsHidden, isOffered] = row;
  const { phone, tracker, input } = await openTracker(text);
  await runTimersUntil(tracker.insertText("Nora"));
  await runTimersUntil(tracker.performUndo());
  await runTimersUntil(input.waitForHostReports());
  const field = phone.textField;
  for (const seconds of secondsHidden) {
    phone.blurField();
    await advanceTime(seconds * 1000);
    phone.focusField(field);
    await advanceTime(100);
  }
  expect(tracker.canRedo()).toBe(isOffered);
});

it("keeps the undo history while the keyboard is hidden, even if the last report had no text", async () => {
  const { phone, tracker } = await openTracker("one ");
  await runTimersUntil(tracker.insertText("two"));
  await advanceTime(100);
  // A busy host app reports a change without its text.
  phone.emit("keyboard", "onTextDidChange", {});
  await advanceTime(100);
  const field = phone.textField;
  phone.blurField();
  await advanceTime(100);
  phone.focusField(field);
  await advanceTime(100);
  expect(tracker.canUndo()).toBe(true);
});

it("ignores a second undo while the first one is still in progress", async () => {
  const { phone, tracker } = await openTracker();
  await runTimersUntil(tracker.insertText("a"));
  const undo = tracker.performUndo();
  const secondUndo = tracker.performUndo();
  const nextInsertion = tracker.insertText("b");
  await runTimersUntil(Promise.all([undo, secondUndo, nextInsertion]));
  expect([phone.textField.text, formatHistory(tracker)]).toEqual(["b", "[b]"]);
});

it("the undo history stays empty if it is cleared while an undo is in progress", async () => {
  const { tracker } = await openTracker();
  await runTimersUntil(tracker.insertText("a"));
  const undo = tracker.performUndo();
  tracker.resetState();
  await runTimersUntil(undo);
  expect(tracker.getState().currentIndex).toBe(-1);
});

it("after deleting a long text, undo waits 100 ms before it edits the field again", async () => {
  const { tracker } = await openTracker();
  const durations = [];
  for (const length of [49, 50]) {
    await runTimersUntil(tracker.insertText("x".repeat(length)));
    await advanceTime(1000);
    const startTime = Date.now();
    await runTimersUntil(tracker.performUndo());
    durations.push(Date.now() - startTime);
    await advanceTime(1000);
  }
  expect(durations[0]).toBeLessThan(5);
  expect(durations[1]).toBeGreaterThanOrEqual(100);
});

it("doesn't add a transcript to the undo history if its insertion fails", async () => {
  const error = vi.spyOn(console, "error").mockImplementation(() => {});
  const { phone, tracker } = await openTracker();
  await runTimersUntil(tracker.insertText("a"));
  phone.blurField();
  await runTimersUntil(tracker.insertText("b"));
  expect(formatHistory(tracker)).toBe("[a]");
  expect(error).toHaveBeenCalledWith(
    "[TranscriptTracker] Tanscript insert failed",
    expect.any(Error),
  );
});

it("logs a warning if there is nothing to undo or redo", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { tracker } = await openTracker();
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
  ["a typed letter immediately", "insertText", ["x"], 0, 1],
  ["a deletion immediately", "deleteBackward", [1], 0, 1],
  ["a press of Return immediately", "performReturnAction", [], 0, 1],
  ["no change while a word is being composed", "setMarkedText", ["ni", 2, 0], 0, 0],
  ["no change when only the cursor moves", "adjustTextPosition", [-1], 5000, 0],
] as const)("startMonitoring() reports %s", async (_, operation, args, time, times) => {
  const { tracker, input } = await openTracker("one ");
  await runTimersUntil(tracker.insertText("two"));
  const onTextModified = vi.fn();
  tracker.startMonitoring(onTextModified);
  const applyChange = input[operation].bind(input) as (
    ...args: readonly unknown[]
  ) => Promise<void>;
  await runTimersUntil(input.edit("typing", () => applyChange(...args)));
  await advanceTime(time);
  expect(onTextModified).toHaveBeenCalledTimes(times);
  tracker.stopMonitoring();
});

it("startMonitoring() reports that the host app has cleared the field, even without a change event", async () => {
  const { phone, tracker } = await openTracker();
  await runTimersUntil(tracker.insertText("See you."));
  const onTextModified = vi.fn();
  tracker.startMonitoring(onTextModified);
  phone.textField.replace(0, phone.textField.text.length, "");
  await advanceTime(2100);
  expect(onTextModified).toHaveBeenCalled();
  tracker.stopMonitoring();
});

it("startMonitoring() reports text changes by the host app until stopMonitoring() is called", async () => {
  const { phone, tracker } = await openTracker("one ");
  await runTimersUntil(tracker.insertText("two"));
  const onTextModified = vi.fn();
  tracker.startMonitoring(() => {
    tracker.stopMonitoring();
    onTextModified();
  });
  tracker.startMonitoring(onTextModified);
  await advanceTime(1500);
  phone.changeHostText("something else");
  await advanceTime(400);
  expect(onTextModified).not.toHaveBeenCalled();
  await advanceTime(200);
  expect(onTextModified).toHaveBeenCalled();
  tracker.stopMonitoring();
  onTextModified.mockClear();
  phone.changeHostText("and else");
  await advanceTime(3000);
  expect(onTextModified).not.toHaveBeenCalled();
});
