import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";

it("rewrites the selected word according to the spoken instruction", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", delay: 1000 });
  await phone.openNote("Dinner on Friday at eight.", 10, 16);
  // A long press on the button must only show a hint.
  await phone.touchDown(await phone.getKeyCenter("Speak to edit"));
  await phone.keyboard.getByText("Don't hold.").waitFor();
  await phone.touchUp();
  await phone.tap(await phone.getKeyCenter("Speak to edit"));
  const selectedWord = phone.keyboard.getByText("Friday", { exact: true });
  await selectedWord.waitFor();
  await playSpeech(phone, "make it upper case");
  const finishButton = phone.keyboard.getByRole("button", { name: "Tap again to finish" });
  await phone.tap(await getCenter(finishButton));
  await phone.keyboard.getByRole("button", { name: "Thinking" }).waitFor();
  // The button no longer has an effect, so it must be hidden from screen readers.
  expect(await finishButton.count()).toBe(0);
  await expect
    .poll(() => phone.getNoteText(), { timeout: 10_000 })
    .toBe("Dinner on FRIDAY at eight.");
  expect(phone.errors).toEqual([]);
});

it("the hidden rewrite button doesn't react to taps during a recording", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openNote("Dinner on Friday", 10, 16);
  const editButtonCenter = await phone.getKeyCenter("Speak to edit");
  const hint = phone.keyboard.getByText("Don't hold.");
  await phone.touchDown(editButtonCenter);
  await hint.waitFor();
  await phone.touchUp();
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  const finishButton = phone.keyboard.getByLabel("Tap again to finish", { exact: true });
  await finishButton.waitFor();
  // The hint must be gone, because it would cover the button that cancels the dictation.
  expect(await hint.count()).toBe(0);
  await playSpeech(phone, "hello");
  await phone.tap(editButtonCenter);
  await playSpeech(phone, "hello");
  await finishButton.waitFor({ timeout: 1000 });
});

it("tapping the rewrite button on a slow device doesn't show the hint about long presses", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openNote("Dinner on Friday", 10, 16);
  await phone.tapWithLateRelease(await phone.getKeyCenter("Speak to edit"), 800);
  await phone.keyboard.getByText("Tap again to finish").waitFor();
  expect(await phone.keyboard.getByText("Don't hold.").count()).toBe(0);
});
