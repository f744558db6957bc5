import { expect, it } from "vitest";
import { getCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { playSpeech, SILENT_MICROPHONE } from "./playSpeech";

it("rewrites a selected word as the person says", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", delay: 1000 });
  await phone.write("Dinner on Friday at eight.", 10, 16);
  // Held, the button only explains itself.
  await phone.press(await phone.key("Speak to edit"));
  await phone.keyboard.getByText("Don't hold.").waitFor();
  await phone.lift();
  await phone.tap(await phone.key("Speak to edit"));
  const marked = phone.keyboard.getByText("Friday", { exact: true });
  await marked.waitFor();
  await playSpeech(phone, "make it upper case");
  const finish = phone.keyboard.getByRole("button", { name: "Tap again to finish" });
  await phone.tap(await getCenter(finish));
  await phone.keyboard.getByRole("button", { name: "Thinking" }).waitFor();
  // Whoever hears the screen would press it in vain.
  expect(await finish.count()).toBe(0);
  await expect.poll(() => phone.text(), { timeout: 10_000 }).toBe("Dinner on FRIDAY at eight.");
  expect(phone.errors).toEqual([]);
});

it("lets a dictation go on when a finger is lifted where the button was", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.write("Dinner on Friday", 10, 16);
  const place = await phone.key("Speak to edit");
  const hint = phone.keyboard.getByText("Don't hold.");
  await phone.press(place);
  await hint.waitFor();
  await phone.lift();
  await phone.tap(await phone.key("Tap to speak"));
  const finish = phone.keyboard.getByLabel("Tap again to finish", { exact: true });
  await finish.waitFor();
  // It would lie over the button that cancels.
  expect(await hint.count()).toBe(0);
  await playSpeech(phone, "hello");
  await phone.tap(place);
  await playSpeech(phone, "hello");
  await finish.waitFor({ timeout: 1000 });
});
