import { expect, it } from "vitest";
import { getCenter, type PhoneInBrowser, type Point } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { playSpeech, SILENT_MICROPHONE } from "./playSpeech";

/** A point in the keyboard, from the middle of its upper edge. */
async function inKeyboard(phone: PhoneInBrowser, { x, y }: Point): Promise<Point> {
  const box = await phone.page.locator(".keyboard").boundingBox();
  if (!box) throw new Error("There is no keyboard.");
  return { x: box.x + box.width / 2 + x, y: box.y + y };
}

async function holdVoiceButton(phone: PhoneInBrowser): Promise<void> {
  await phone.press(await phone.key("Tap to speak"));
  await phone.keyboard.getByText("Release to cancel").waitFor();
}

it("translates what is said after a quick slide to Translate", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.write();
  await holdVoiceButton(phone);
  await phone.slide(await inKeyboard(phone, { x: 100, y: 60 }));
  await phone.lift();
  await phone.keyboard.getByText("Translating to German").waitFor();
  await playSpeech(phone, "thank you very much");
  await phone.tap(await phone.key("Tap again to finish"));
  await expect.poll(() => phone.text(), { timeout: 10_000 }).toBe("Vielen Dank.");
  expect(phone.errors).toEqual([]);
});

// The cancel circle's top is 100 points below the keyboard's upper edge.
it.each([
  { lifted: "just above the circle", at: { x: -2, y: 99 }, next: "Tap again to finish" },
  { lifted: "just inside it", at: { x: -2, y: 101 }, next: "Tap to speak" },
  { lifted: "nowhere, as the system took it away", at: null, next: "Tap to speak" },
])("starts only what the finger was lifted over: $lifted", async ({ at, next }) => {
  const phone = await openPhone();
  await phone.write();
  await holdVoiceButton(phone);
  const translate = await inKeyboard(phone, { x: 100, y: 80 });
  await phone.slide(await inKeyboard(phone, at ?? { x: -100, y: 60 }));
  if (at) await phone.lift();
  else await phone.takeFingersAway();
  // The panel still fades: another touch chooses nothing any more.
  await phone.tap(translate);
  const choice = phone.keyboard.getByText("Dictate", { exact: true });
  await expect.poll(() => choice.count()).toBe(0);
  await phone.keyboard.getByLabel(next, { exact: true }).waitFor();
  const starts = () =>
    phone.page.evaluate(
      () => window.phone.log().filter(({ name }) => name.endsWith(".startRecording")).length,
    );
  await expect.poll(starts).toBe(next === "Tap to speak" ? 0 : 1);
});

it("types the symbol over which a finger leaves the held key", async () => {
  const phone = await openPhone();
  await phone.write();
  const key = await getCenter(phone.keyboard.getByTestId("symbols"));
  const question = phone.keyboard.getByText("?", { exact: true });
  const hold = async () => {
    await phone.press(key);
    await question.waitFor();
    // How high the finger is does not count.
    await phone.slide({ x: key.x - 96, y: key.y - 150 });
  };
  await hold();
  await phone.takeFingersAway();
  await expect.poll(() => question.count()).toBe(0);
  await hold();
  await phone.lift();
  await expect.poll(() => question.count()).toBe(0);
  expect(await phone.text()).toBe("?");
});
