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
  await keyboard.press("send");
  await expect.poll(() => note.getAttribute("data-heard")).toBe("Enter");
  expect(phone.errors).toEqual([]);
});
