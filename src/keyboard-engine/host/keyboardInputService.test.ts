import { expect, it, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/phone";

async function start(settings = {}) {
  const phone = new TestPhone(settings);
  const { keyboardInputService } = await phone.run(
    "keyboard",
    () => import("./keyboardInputService"),
  );
  phone.focusText();
  return { phone, input: keyboardInputService };
}

it("writes a letter in the task of its key, and whatever comes meanwhile after it", async () => {
  const { phone, input } = await start();
  const type = (text: string) => input.edit("typing", () => input.insertText(text));
  const first = type("a");
  expect(phone.text.text).toBe("a");
  const word = input.edit("dictation", async () => {
    await input.insertText("b");
    expect(input.author).toBe("dictation");
    await input.insertText("c");
    throw new Error("An edit that fails holds nobody up.");
  });
  await Promise.all([first, expect(word).rejects.toThrow("holds nobody up"), type("d")]);
  expect(phone.text.text).toBe("abcd");
  expect(input.author).toBeNull();
  type("e");
  expect(phone.text.text).toBe("abcde");
});

it("refuses a change that nobody answers for", async () => {
  const { phone, input } = await start();
  expect(() => input.insertText("a")).toThrow("edit()");
  expect(phone.text.text).toBe("");
});

it.each([
  ["goes", null],
  ["goes and comes back", "a"],
])("loses in silence what is typed as its field %s", async (_, textThen) => {
  const { phone, input } = await start();
  const type = () => input.type(() => input.insertText("a"));
  await type();
  await input.waitForHost();
  phone.blurField();
  const letter = type();
  if (textThen) phone.focusText(textThen);
  await letter;
  expect(phone.text.text).toBe("a");
});

it("knows when the host has told of all changes", async () => {
  const { phone, input } = await start({ reportDelay: 30 });
  await input.edit("typing", async () => {
    await input.insertText("one two");
    await input.adjustTextPosition(-3);
    await input.waitForHost();
    expect(await input.getTextBeforeCursor()).toBe("one ");
  });
  phone.settings.change({ reportDelay: 60_000 });
  vi.useFakeTimers({ toFake: ["performance", "setTimeout"] });
  await input.edit("typing", () => input.insertText("x"));
  const wait = input.waitForHost();
  vi.advanceTimersByTime(500);
  await wait;
  vi.useRealTimers();
});
