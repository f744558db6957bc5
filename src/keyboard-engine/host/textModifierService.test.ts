import { expect, it } from "vitest";
import { FakeTextField } from "../../../phone/testing/FakeTextField";
import { TestPhone } from "../../../phone/testing/TestPhone";

it.each([
  ["notion.id", 0, "a\nb\n", ["a", "\n", "b", "\n", ""]],
  ["notion.id", 3, "a\nb\n", ["a\nb\n"]],
  ["com.example.notes", 0, "a\nb\n", ["a\nb\n"]],
])(
  "inserts multi-line text line by line only if the host app requires it (app %s, return key type %i)",
  async (hostAppId, returnType, text, insertedTexts) => {
    const phone = new TestPhone();
    const { keyboardInputService, textModifierService } = await phone.loadInApp(
      "keyboard",
      async () => ({
        ...(await import("./keyboardInputService")),
        ...(await import("./textModifierService")),
      }),
    );
    const field = new FakeTextField(hostAppId, 0, returnType);
    phone.focusField(field);
    await keyboardInputService.edit("dictation", () => textModifierService.insertText(text));
    expect(field.text).toBe(text);
    const insertions = phone.getLogEntries().filter(({ name }) => name.endsWith("insertText"));
    expect(insertions.flatMap(({ detail }) => detail)).toEqual(insertedTexts);
  },
);
