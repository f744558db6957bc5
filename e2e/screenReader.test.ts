import { expect, it } from "vitest";
import { openPhone } from "./phone";
import { ScreenReader } from "./ScreenReader";
import { SILENT_ROOM, say } from "./say";

/** As the host numbers what its return key does. */
const SEND = 4;

it("dictates, takes back and sends a sentence for somebody who sees nothing", async () => {
  const phone = await openPhone({ ...SILENT_ROOM, host: { returnType: SEND } });
  await phone.write();
  const keyboard = await ScreenReader.of(phone, "keyboard");
  const shows = (text: string) => expect.poll(() => phone.text(), { timeout: 20_000 }).toBe(text);
  const names = (await keyboard.controls()).map(({ name }) => name);
  // Nothing of the pages beside the one in view.
  expect(names).toEqual([
    ...["Talvoran", "Voice", "English (US)"],
    ...["send", "Delete", "@", "Tap to speak"],
  ]);
  await keyboard.press("Tap to speak");
  await say(phone, "where is the station");
  await keyboard.press("Tap again to finish");
  await shows("Where is the station?");
  await keyboard.press("Undo");
  await shows("");
  await keyboard.press("Redo");
  await shows("Where is the station?");
  const note = phone.page.getByLabel("Note");
  await note.evaluate((field: HTMLTextAreaElement) =>
    field.addEventListener("keydown", ({ key }) => field.setAttribute("data-heard", key)),
  );
  // The key sends nothing before the keyboard knows that there is a text.
  const send = async () => {
    await keyboard.press("send");
    return note.getAttribute("data-heard");
  };
  await expect.poll(send).toBe("Enter");
  expect(phone.errors).toEqual([]);
});

it("tells two ways to type one language apart", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("zh-CN:pinyin_full", "zh-CN:pinyin_9key");
  const keyboard = await ScreenReader.of(phone, "keyboard");
  const pages = (await keyboard.controls()).filter(({ role }) => role === "tab");
  expect(pages.map(({ name }) => name)).toEqual([
    "Voice",
    "Simplified Chinese (Mainland China), Pinyin - QWERTY",
    "Simplified Chinese (Mainland China), Pinyin - 10 Key",
  ]);
});
