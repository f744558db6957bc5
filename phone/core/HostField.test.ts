import { describe, expect, it } from "vitest";
import { FakeTextField } from "../testing/FakeTextField";
import { TestPhone } from "../testing/phone";

const load = async () => {
  const { KeyboardServiceModule } = await import(
    "../../src/foundation/native/KeyboardServiceModule"
  );
  const { onNativeEvent } = await import("../../src/foundation/native/events");
  if (!KeyboardServiceModule) throw new Error("The keyboard has no input-method bridge.");
  return { service: KeyboardServiceModule, onNativeEvent };
};

const family = "👩‍👩‍👧";

describe("editing the host's field", () => {
  // "|" is the caret, "[…]" the selection.
  const cases: [string, string, (service: Service) => Promise<void>, string][] = [
    ["inserts at the caret", "ab|c", (s) => s.insertText("X"), "abX|c"],
    ["replaces the selection", "a[b]c", (s) => s.insertText("X"), "aX|c"],
    ["deletes a cluster per press", `a${family}|`, (s) => s.deleteBackward(1), "a|"],
    ["deletes the selection in one press", "a[bcd]e", (s) => s.deleteBackward(2), "|e"],
    [
      "deletes on from the selection",
      `a${family}b\n[cd]e`,
      (s) => s.deleteBackward(3),
      `a${family}|e`,
    ],
    ["deletes an accent with its letter", "cafe\u0301|", (s) => s.deleteBackward(1), "caf|"],
    ["deletes over a line break", "a\nb|", (s) => s.deleteBackward(2), "a|"],
    ["stops at the beginning", "ab|", (s) => s.deleteBackward(9), "|"],
    ["moves from the selection's end", "a[bc]d", (s) => s.adjustTextPosition(-1), "ab|cd"],
    ["inserts behind half a character", "😀|", halfAndInsert, "😀X|"],
    ["replaces composing text", "a|", composeAndInsert, "a你|"],
    ["removes composing text", "a|", composeNothing, "a|"],
    ["breaks the line", "a|b", (s) => s.performReturnAction(), "a\n|b"],
  ];
  it.each(cases)("%s", async (_, before, edit, after) => {
    const phone = new TestPhone();
    const { service } = await phone.run("keyboard", load);
    phone.focusText(...parse(before));
    await edit(service);
    expect(print(phone.text)).toBe(after);
  });
});

type Service = Awaited<ReturnType<typeof load>>["service"];

async function halfAndInsert(service: Service) {
  await service.adjustTextPosition(-1);
  await service.insertText("X");
}

async function composeAndInsert(service: Service) {
  await service.setMarkedText("ni", 2, 0);
  await service.insertText("你");
}

async function composeNothing(service: Service) {
  await service.setMarkedText("ni", 2, 0);
  await service.setMarkedText("", 0, 0);
}

function parse(text: string): [string, number, number] {
  const marks = [...text.matchAll(/[[\]|]/g)].map((mark, before) => mark.index - before);
  return [text.replace(/[[\]|]/g, ""), marks[0] as number, marks.at(-1) as number];
}

function print({ text, start, end }: FakeTextField): string {
  if (start === end) return `${text.slice(0, start)}|${text.slice(start)}`;
  return `${text.slice(0, start)}[${text.slice(start, end)}]${text.slice(end)}`;
}

it("tells of an edit in the order that the keyboard relies on", async () => {
  const phone = new TestPhone();
  const { service, onNativeEvent } = await phone.run("keyboard", load);
  phone.focusText("a");
  const heard: string[] = [];
  for (const event of ["onTextWillChange", "onKeyboardAction", "onTextDidChange"] as const) {
    onNativeEvent(event, () => heard.push(event));
  }
  await service.insertText("b");
  heard.push("answer");
  await expect.poll(() => heard).toHaveLength(4);
  expect(heard).toEqual(["onTextWillChange", "onKeyboardAction", "answer", "onTextDidChange"]);
});

it("gives what the host last reported, in windows that divide no character", async () => {
  const phone = new TestPhone({ reportDelay: 20, textWindow: 3 });
  const { service } = await phone.run("keyboard", load);
  phone.focusText("ab😀c[", 5);
  await service.insertText("X");
  expect((await service.getInputContext()).textBeforeCursor).toBe("😀c");
  await expect.poll(() => service.getTextBeforeCursor()).toBe("cX");
});

it("lets no late report overwrite a newer one", async () => {
  const phone = new TestPhone({ reportDelay: 20 });
  const { service } = await phone.run("keyboard", load);
  phone.focusText();
  await service.insertText("a");
  phone.settings.change({ reportDelay: 0 });
  await service.insertText("b");
  await new Promise((resolve) => setTimeout(resolve, 40));
  expect(await service.getTextBeforeCursor()).toBe("ab");
});

it("lets nothing fall into a field that was meant for the one before", async () => {
  const phone = new TestPhone();
  const { service } = await phone.run("keyboard", load);
  phone.focusText();
  const next = new FakeTextField();
  phone.focusField(next);
  await expect(service.insertText("a")).rejects.toThrow("lost the focus");
  await service.insertText("b");
  expect(next.text).toBe("b");
});

it("takes nothing for a new field until the keyboard has heard of that", async () => {
  const phone = new TestPhone();
  const { service } = await phone.run("keyboard", load);
  phone.focusText();
  let hear = () => {};
  phone.afterDelivery = (run) => {
    hear = run;
  };
  const next = new FakeTextField();
  phone.focusField(next);
  for (const letter of "ab") await expect(service.insertText(letter)).rejects.toThrow();
  hear();
  await service.insertText("c");
  expect(next.text).toBe("c");
});

it("notices that an app has emptied its field without a word", async () => {
  const phone = new TestPhone();
  const { service, onNativeEvent } = await phone.run("keyboard", load);
  const field = phone.focusText("sent");
  const reports: unknown[] = [];
  onNativeEvent("onTextDidChange", ({ textBeforeCursor }) => reports.push(textBeforeCursor));
  field.replace(0, 4, "");
  expect(await service.hasInputText()).toBe(false);
  await expect.poll(() => reports).toEqual([""]);
});

it("keeps a password to itself", async () => {
  const phone = new TestPhone();
  const { service } = await phone.run("keyboard", load);
  const field = new FakeTextField("com.example.bank", 7);
  phone.focusField(field);
  await service.insertText("secret");
  expect(field.text).toBe("secret");
  expect(await service.getTextBeforeCursor()).toBe("");
  expect(await service.hasInputText()).toBe(true);
  expect(JSON.stringify(phone.log().filter((entry) => entry.kind === "event"))).not.toContain(
    "secret",
  );
});

it("hides a password that the user has made visible until another field gets the focus", async () => {
  const phone = new TestPhone();
  const { service } = await phone.run("keyboard", load);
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
