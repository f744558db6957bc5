import { describe, expect, it } from "vitest";
import { FakeTextField } from "../testing/FakeTextField";
import { TestPhone } from "../testing/TestPhone";

const loadKeyboardService = async () => {
  const { KeyboardServiceModule } = await import(
    "../../src/foundation/native/KeyboardServiceModule"
  );
  const { onNativeEvent } = await import("../../src/foundation/native/events");
  if (!KeyboardServiceModule) throw new Error("KeyboardServiceModule is missing.");
  return { service: KeyboardServiceModule, onNativeEvent };
};

const FAMILY_EMOJI = "👩‍👩‍👧";

describe("KeyboardServiceModule", () => {
  // "|" marks the caret, and "[…]" the selection.
  const cases: [string, string, (service: KeyboardService) => Promise<void>, string][] = [
    ["inserts text at the caret", "ab|c", (s) => s.insertText("X"), "abX|c"],
    ["replaces the selection with the inserted text", "a[b]c", (s) => s.insertText("X"), "aX|c"],
    [
      "deletes a whole emoji with one backspace",
      `a${FAMILY_EMOJI}|`,
      (s) => s.deleteBackward(1),
      "a|",
    ],
    [
      "deletes the selection with the first of two backspaces",
      "a[bcd]e",
      (s) => s.deleteBackward(2),
      "|e",
    ],
    [
      "deletes the selection, a letter and a line break with three backspaces",
      `a${FAMILY_EMOJI}b\n[cd]e`,
      (s) => s.deleteBackward(3),
      `a${FAMILY_EMOJI}|e`,
    ],
    [
      "deletes a letter together with its combining accent",
      "cafe\u0301|",
      (s) => s.deleteBackward(1),
      "caf|",
    ],
    [
      "deletes a letter and a line break with two backspaces",
      "a\nb|",
      (s) => s.deleteBackward(2),
      "a|",
    ],
    ["stops deleting at the start of the text", "ab|", (s) => s.deleteBackward(9), "|"],
    [
      "moves the caret relative to the end of the selection",
      "a[bc]d",
      (s) => s.adjustTextPosition(-1),
      "ab|cd",
    ],
    [
      "inserts text after an emoji if the caret is inside its surrogate pair",
      "😀|",
      insertInsideSurrogatePair,
      "😀X|",
    ],
    ["replaces composing text with the inserted text", "a|", insertOverComposingText, "a你|"],
    ["deletes composing text that is set to an empty string", "a|", clearComposingText, "a|"],
    ["inserts a line break when Return is pressed", "a|b", (s) => s.performReturnAction(), "a\n|b"],
  ];
  it.each(cases)("%s", async (_, before, edit, after) => {
    const phone = new TestPhone();
    const { service } = await phone.loadInApp("keyboard", loadKeyboardService);
    phone.focusTextField(...parseSelection(before));
    await edit(service);
    expect(formatSelection(phone.textField)).toBe(after);
  });
});

type KeyboardService = Awaited<ReturnType<typeof loadKeyboardService>>["service"];

async function insertInsideSurrogatePair(service: KeyboardService) {
  await service.adjustTextPosition(-1);
  await service.insertText("X");
}

async function insertOverComposingText(service: KeyboardService) {
  await service.setMarkedText("ni", 2, 0);
  await service.insertText("你");
}

async function clearComposingText(service: KeyboardService) {
  await service.setMarkedText("ni", 2, 0);
  await service.setMarkedText("", 0, 0);
}

function parseSelection(text: string): [string, number, number] {
  const markPositions = [...text.matchAll(/[[\]|]/g)].map(
    (mark, precedingMarks) => mark.index - precedingMarks,
  );
  return [text.replace(/[[\]|]/g, ""), markPositions[0] as number, markPositions.at(-1) as number];
}

function formatSelection({ text, selectionStart, selectionEnd }: FakeTextField): string {
  if (selectionStart === selectionEnd)
    return `${text.slice(0, selectionStart)}|${text.slice(selectionStart)}`;
  return `${text.slice(0, selectionStart)}[${text.slice(selectionStart, selectionEnd)}]${text.slice(selectionEnd)}`;
}

it("emits onTextWillChange and onKeyboardAction before insertText resolves, and onTextDidChange afterwards", async () => {
  const phone = new TestPhone();
  const { service, onNativeEvent } = await phone.loadInApp("keyboard", loadKeyboardService);
  phone.focusTextField("a");
  const events: string[] = [];
  for (const event of ["onTextWillChange", "onKeyboardAction", "onTextDidChange"] as const) {
    onNativeEvent(event, () => events.push(event));
  }
  await service.insertText("b");
  events.push("answer");
  await expect.poll(() => events).toHaveLength(4);
  expect(events).toEqual(["onTextWillChange", "onKeyboardAction", "answer", "onTextDidChange"]);
});

it("getTextBeforeCursor doesn't return half an emoji if the host app reports only part of the text", async () => {
  const phone = new TestPhone({ reportDelay: 20, textWindow: 3 });
  const { service } = await phone.loadInApp("keyboard", loadKeyboardService);
  phone.focusTextField("ab😀c[", 5);
  await service.insertText("X");
  expect((await service.getInputContext()).textBeforeCursor).toBe("😀c");
  await expect.poll(() => service.getTextBeforeCursor()).toBe("cX");
});

it("getTextBeforeCursor ignores outdated text that the host app reports late", async () => {
  const phone = new TestPhone({ reportDelay: 20 });
  const { service } = await phone.loadInApp("keyboard", loadKeyboardService);
  phone.focusTextField();
  await service.insertText("a");
  phone.settings.update({ reportDelay: 0 });
  await service.insertText("b");
  await new Promise((resolve) => setTimeout(resolve, 40));
  expect(await service.getTextBeforeCursor()).toBe("ab");
});

it("insertText rejects only once after the focus has moved to another text field", async () => {
  const phone = new TestPhone();
  const { service } = await phone.loadInApp("keyboard", loadKeyboardService);
  phone.focusTextField();
  const nextField = new FakeTextField();
  phone.focusField(nextField);
  await expect(service.insertText("a")).rejects.toThrow("lost the focus");
  await service.insertText("b");
  expect(nextField.text).toBe("b");
});

it("after a focus change, insertText rejects until the keyboard has been notified of the change", async () => {
  const phone = new TestPhone();
  const { service } = await phone.loadInApp("keyboard", loadKeyboardService);
  phone.focusTextField();
  let deliver = () => {};
  phone.afterDelivery = (callback) => {
    deliver = callback;
  };
  const nextField = new FakeTextField();
  phone.focusField(nextField);
  for (const letter of "ab") await expect(service.insertText(letter)).rejects.toThrow();
  deliver();
  await service.insertText("c");
  expect(nextField.text).toBe("c");
});

it("hasInputText detects that the host app has cleared the text field without reporting it", async () => {
  const phone = new TestPhone();
  const { service, onNativeEvent } = await phone.loadInApp("keyboard", loadKeyboardService);
  const field = phone.focusTextField("sent");
  const reports: unknown[] = [];
  onNativeEvent("onTextDidChange", ({ textBeforeCursor }) => reports.push(textBeforeCursor));
  field.replace(0, 4, "");
  expect(await service.hasInputText()).toBe(false);
  await expect.poll(() => reports).toEqual([""]);
});

it("text inserted into a password field is not reported back to the keyboard", async () => {
  const phone = new TestPhone();
  const { service } = await phone.loadInApp("keyboard", loadKeyboardService);
  const field = new FakeTextField("com.example.bank", 7);
  phone.focusField(field);
  await service.insertText("secret");
  expect(field.text).toBe("secret");
  expect(await service.getTextBeforeCursor()).toBe("");
  expect(await service.hasInputText()).toBe(true);
  expect(
    JSON.stringify(phone.getLogEntries().filter((entry) => entry.kind === "event")),
  ).not.toContain("secret");
});

it("the keyboard can't read a password, even after the user has made the password visible", async () => {
  const phone = new TestPhone();
  const { service } = await phone.loadInApp("keyboard", loadKeyboardService);
  const field = new FakeTextField("com.example.bank", 7);
  phone.focusField(field);
  await service.insertText("secret");
  field.keyboardType = 0;
  const hidden = { keyboardType: 7, textBeforeCursor: "" };
  expect(await service.getInputContext()).toMatchObject(hidden);
  phone.blurField();
  phone.focusField(field);
  expect(await service.getInputContext()).toMatchObject(hidden);
  phone.focusField(new FakeTextField("com.example.bank"));
  expect(await service.getInputContext()).toMatchObject({ keyboardType: 0 });
});
