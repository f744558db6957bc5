import { beforeEach, expect, it, vi } from "vitest";
import { finish, pass } from "../../../phone/testing/fakeTime";
import { TestPhone } from "../../../phone/testing/phone";

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  return () => vi.useRealTimers();
});

async function start(text: string, caret = text.length, settings = {}) {
  const phone = new TestPhone(settings);
  const { cursorMoverService, getContextSnapshot, keyboardInputService } = await phone.run(
    "keyboard",
    async () => ({
      ...(await import("./contextSnapshot")),
      ...(await import("./cursorMoverService")),
      ...(await import("./keyboardInputService")),
    }),
  );
  phone.focusText(text, caret);
  const saved = getContextSnapshot(await finish(keyboardInputService.getInputContext()));
  const since = phone.log().length;
  const readings = () =>
    phone
      .log()
      .slice(since)
      .filter(({ name }) => name.endsWith("getInputContext")).length;
  return { phone, mover: cursorMoverService, input: keyboardInputService, saved, readings };
}

it.each([
  ["stops after one reading of another text", 0, "insertText", "x", 1],
  ["reads once more when only the caret has moved", 0, "adjustTextPosition", -1, 2],
  ["waits for a late report", 50, "insertText", "x", 3],
  ["gives up when nothing ever changes", 0, "insertText", "", 5],
] as const)("%s", async (_, reportDelay, operation, argument, expected) => {
  const { input, mover, saved, readings } = await start("one two", 3, { reportDelay });
  await finish(input.edit("typing", () => input[operation](argument as never)));
  const { contextSnapshot } = await finish(mover.waitForContextUpdate(saved, "right"));
  expect(readings()).toBe(expected);
  expect(contextSnapshot.textBeforeCursor === saved.textBeforeCursor).toBe(argument === "");
});

it("tells whether the caret has come to the text's end", async () => {
  const { input, mover, saved, readings } = await start("one\u200b", 0);
  expect(await finish(mover.waitForContextUpdate(saved, "right", { maxChecks: 0 }))).toMatchObject({
    inputContext: {},
    reachedBoundary: true,
  });
  expect(readings()).toBe(0);
  await finish(input.edit("typing", () => input.adjustTextPosition(3)));
  expect(await finish(mover.waitForContextUpdate(saved, "right"))).toMatchObject({
    contextSnapshot: { textBeforeCursor: "one", textAfterCursor: "\u200b" },
    reachedBoundary: true,
  });
});

// "|" is the caret, "[…]" the selection; the text was "one two six", with "two" from the keyboard.
it.each([
  ["|one two six", "one two| six"],
  ["one [two si]x", "one two| six"],
  ["one two| six 🙂", "one two| six 🙂"],
  ["on[e or s]ix", "one or s|ix"],
  ["one more| six", "one more| six"],
])("sends the caret behind its own text, or leaves it: %s", async (now, expected) => {
  const { phone, input, mover, saved } = await start("one  six", 4);
  const marks = [...now.matchAll(/[[\]|]/g)].map((mark, before) => mark.index - before);
  phone.hostWrites(now.replace(/[[\]|]/g, ""), marks[0], marks.at(-1));
  const target = { ...saved, selectedText: "two", fullText: "one two six" };
  const isPlaced = await finish(
    input.edit("dictation", () => mover.moveCursorToTextEnd("two", { savedSnapshot: target })),
  );
  const { text, start: caret, end } = phone.text;
  expect(`${text.slice(0, caret)}|${text.slice(end)}`).toBe(expected);
  expect(isPlaced).toBe(now.includes("two"));
});

// "[…]" is the keyboard's text as it remembers it.
it.each([
  ["takes its own text for its own", "one [two] six", "zero one two six", 12],
  ["takes it before a line break that the host has added", "one [two]", "one two\n", 7],
  ["leaves the same words elsewhere", "one [two] six", "1 two 6", null],
  ["leaves them in half the same company", "so we go [home] then", "or we go home and", null],
  ["leaves a text that begins with its last words", "one [two coffees]", "coffees 6", null],
])("%s", async (_, remembered, now, expected) => {
  const { phone, input, mover, saved } = await start("", 0, { reportDelay: 30 });
  phone.hostWrites(now);
  await pass(100);
  const [textBeforeCursor = "", own = "", textAfterCursor = ""] = remembered.split(/[[\]]/);
  const fullText = textBeforeCursor + own + textAfterCursor;
  const target = { ...saved, textBeforeCursor, selectedText: own, textAfterCursor, fullText };
  const textBefore = await finish(
    input.edit("dictation", () => mover.placeCursorBehind(own, target)),
  );
  expect(textBefore === null).toBe(expected === null);
  expect(phone.text.end).toBe(expected ?? now.length);
});
