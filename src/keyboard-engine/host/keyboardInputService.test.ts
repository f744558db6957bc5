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

it("a failed edit of the text field doesn't block the next one", async () => {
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

it("insertText() throws an error if it is called outside of edit()", async () => {
  const { phone, input } = await openKeyboard();
  expect(() => input.insertText("a")).toThrow("edit()");
  expect(phone.textField.text).toBe("");
});

it.each([
  ["loses focus", null],
  ["loses and regains focus", "a"],
])(
  "discards typed text without an error if the text field %s before the text is inserted",
  async (_, nextFieldText) => {
    const { phone, input } = await openKeyboard();
    const typeLetter = () => input.typeInFocusedField(() => input.insertText("a"));
    await typeLetter();
    await input.waitForHostReports();
    phone.blurField();
    const typing = typeLetter();
    if (nextFieldText) phone.focusTextField(nextFieldText);
    await typing;
    expect(phone.textField.text).toBe("a");
  },
);

it("waits up to 500 ms for the host app to report its changes before reading the text", async () => {
  const { phone, input } = await openKeyboard({ reportDelay: 30 });
  await input.edit("typing", async () => {
    await input.insertText("one two");
    await input.adjustTextPosition(-3);
    await input.waitForHostReports();
    expect(await input.getTextBeforeCursor()).toBe("one ");
  });
  phone.settings.update({ reportDelay: 60_000 });
  vi.useFakeTimers({ toFake: ["performance", "setTimeout"] });
  await input.edit("typing", () => input.insertText("x"));
  const waiting = input.waitForHostReports();
  vi.advanceTimersByTime(500);
  await waiting;
  vi.useRealTimers();
});
