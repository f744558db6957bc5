import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";

const LETTER = Array.from(
  { length: 40 },
  (_, day) => `On day ${day + 1} the garden was in bloom and we sat outside.`,
).join("\n");

it("typing a word after a dictation hides the undo and rewrite buttons", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openInputMethods("ko-KR:dubeolsik");
  await phone.switchKeyboardPage(0);
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await playSpeech(phone, "thank you very much");
  await phone.tap(await phone.getKeyCenter("Tap again to finish"));
  const undoButton = phone.keyboard.getByTestId("undo");
  await undoButton.waitFor();
  await phone.switchKeyboardPage(1);
  for (const key of ["ㄱ", "ㅡ", "ㄹ"]) await phone.tap(await phone.getKeyCenter(key));
  await expect.poll(() => phone.getNoteText()).toContain("글");
  await phone.swipeHorizontally(await phone.getKeyCenter("ㅁ"), 300);
  await phone.getKeyCenter("Tap to speak");
  await undoButton.waitFor({ state: "detached" });
  expect(await phone.keyboard.getByLabel("Speak to edit").count()).toBe(0);
});

it("undoes and redoes a dictation even if the cursor is more than 1,000 characters away from it", async () => {
  const phone = await openPhone({ ...COMPUTER_MICROPHONE_OFF, reportDelay: 40 });
  const wordOffset = LETTER.indexOf("garden", 1400);
  await phone.openNote(LETTER, wordOffset, wordOffset + "garden".length);
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await playSpeech(phone, "thank you very much");
  await phone.tap(await phone.getKeyCenter("Tap again to finish"));
  const expectText = (text: string) =>
    expect.poll(() => phone.getNoteText(), { timeout: 20_000 }).toBe(text);
  const dictatedLetter = `${LETTER.slice(0, wordOffset)}thank you very much${LETTER.slice(wordOffset + "garden".length)}`;
  await expectText(dictatedLetter);

  // Move the caret to the beginning of the letter, more than 1000 characters before the dictated
  // text.
  const noteField = phone.page.locator(".notes textarea");
  await noteField.evaluate((element) => element.scrollTo(0, 0));
  const { x, y } = (await noteField.boundingBox()) ?? { x: 0, y: 0 };
  await phone.tap({ x: x + 60, y: y + 40 });
  await expect
    .poll(() => noteField.evaluate((element: HTMLTextAreaElement) => element.selectionStart))
    .toBeLessThan(200);

  await phone.tap(await getCenter(phone.keyboard.getByTestId("undo")));
  await expectText(LETTER);
  await phone.tap(await getCenter(phone.keyboard.getByTestId("redo")));
  await expectText(dictatedLetter);
  expect(phone.errors).toEqual([]);
});
