import { expect, it } from "vitest";
import { getCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { playSpeech, SILENT_MICROPHONE } from "./playSpeech";

const LETTER = Array.from(
  { length: 40 },
  (_, day) => `On day ${day + 1} the garden was in bloom and we sat outside.`,
).join("\n");

it("takes nothing back once a composed word stands behind it", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.showKeyboard("ko-KR:dubeolsik");
  await phone.showPage(0);
  await phone.tap(await phone.key("Tap to speak"));
  await playSpeech(phone, "thank you very much");
  await phone.tap(await phone.key("Tap again to finish"));
  const undo = phone.keyboard.getByTestId("undo");
  await undo.waitFor();
  await phone.showPage(1);
  for (const key of ["ㄱ", "ㅡ", "ㄹ"]) await phone.tap(await phone.key(key));
  await expect.poll(() => phone.text()).toContain("글");
  await phone.swipe(await phone.key("ㅁ"), 300);
  await phone.key("Tap to speak");
  await undo.waitFor({ state: "detached" });
  expect(await phone.keyboard.getByLabel("Speak to edit").count()).toBe(0);
});

it("takes back what was said over a word of a long letter, from far away", async () => {
  const phone = await openPhone({ ...SILENT_MICROPHONE, reportDelay: 40 });
  const at = LETTER.indexOf("garden", 1400);
  await phone.write(LETTER, at, at + "garden".length);
  await phone.tap(await phone.key("Tap to speak"));
  await playSpeech(phone, "thank you very much");
  await phone.tap(await phone.key("Tap again to finish"));
  const shows = (text: string) => expect.poll(() => phone.text(), { timeout: 20_000 }).toBe(text);
  const spoken = `${LETTER.slice(0, at)}thank you very much${LETTER.slice(at + "garden".length)}`;
  await shows(spoken);

  // The first lines of the letter are out of sight, more than a thousand characters away.
  const note = phone.page.locator(".notes textarea");
  await note.evaluate((element) => element.scrollTo(0, 0));
  const { x, y } = (await note.boundingBox()) ?? { x: 0, y: 0 };
  await phone.tap({ x: x + 60, y: y + 40 });
  await expect
    .poll(() => note.evaluate((each: HTMLTextAreaElement) => each.selectionStart))
    .toBeLessThan(200);

  await phone.tap(await getCenter(phone.keyboard.getByTestId("undo")));
  await shows(LETTER);
  await phone.tap(await getCenter(phone.keyboard.getByTestId("redo")));
  await shows(spoken);
  expect(phone.errors).toEqual([]);
});
