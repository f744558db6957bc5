import { expect, it, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/TestPhone";

async function openKeyboard(settings = {}) {
  const phone = new TestPhone(settings);
  const { keyboardInputService } = await phone.loadInApp(
    "keyboard",
    () => import("./keyboardInputService"),
  );
  phone.focusTextField();
  return { phone, input: keyboardInputService };
}

it("starts the first edit synchronously, and runs later edits in order even if one of them fails", async () => {
  const { phone, input } = await openKeyboard();
  const insertTypedText = (text: string) => input.edit("typing", () => input.insertText(text));
  const firstEdit = insertTypedText("a");
  expect(phone.textField.text).toBe("a");
  const dictation = input.edit("dictation", async () => {
    await input.insertText("b");
    expect(input.currentEditSource).toBe("dictation");
    await input.insertText("c");
    throw new Error("A failed edit must not block the next one.");
  });
  await Promise.all([
    firstEdit,
    expect(dictation).rejects.toThrow("must not block"),
    insertTypedText("d"),
  ]);
  expect(phone.textField.text).toBe("abcd");
  expect(input.currentEditSource).toBeNull();
  insertTypedText("e");
  expect(phone.textField.text).toBe("abcde");
});

it("throws an error when the field is changed outside an edit", async () => {
  const { phone, input } = await openKeyboard();
  expect(() => input.insertText("a")).toThrow("edit()");
  expect(phone.textField.text).toBe("");
});

it.each([
  ["loses the focus", null],
  ["loses the focus and gets it back", "a"],
])("discards typed text without an error when the text field %s", async (_, nextFieldText) => {
  const { phone, input } = await openKeyboard();
  const typeLetter = () => input.typeInFocusedField(() => input.insertText("a"));
  await typeLetter();
  await input.waitForHost();
  phone.blurField();
  const typing = typeLetter();
  if (nextFieldText) phone.focusTextField(nextFieldText);
  await typing;
  expect(phone.textField.text).toBe("a");
});

it("waits until the host app has reported all changes, but at most half a second", async () => {
  const { phone, input } = await openKeyboard({ reportDelay: 30 });
  await input.edit("typing", async () => {
    await input.insertText("one two");
    await input.adjustTextPosition(-3);
    await input.waitForHost();
    expect(await input.getTextBeforeCursor()).toBe("one ");
  });
  phone.settings.update({ reportDelay: 60_000 });
  vi.useFakeTimers({ toFake: ["performance", "setTimeout"] });
  await input.edit("typing", () => input.insertText("x"));
  const waiting = input.waitForHost();
  vi.advanceTimersByTime(500);
  await waiting;
  vi.useRealTimers();
});
