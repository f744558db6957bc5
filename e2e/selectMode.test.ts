import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter, type PhoneInBrowser, type Point } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";

/** Converts a point relative to the center of the keyboard's top edge into page coordinates. */
async function getKeyboardPoint(phone: PhoneInBrowser, { x, y }: Point): Promise<Point> {
  const box = await phone.page.locator(".keyboard").boundingBox();
  if (!box) throw new Error("The keyboard is not visible.");
  return { x: box.x + box.width / 2 + x, y: box.y + y };
}

async function holdVoiceButton(phone: PhoneInBrowser): Promise<void> {
  await phone.touchDown(await phone.getKeyCenter("Tap to speak"));
  await phone.keyboard.getByText("Release to cancel").waitFor();
}

it('long-pressing the voice button and releasing the finger on "Translate" translates the dictation', async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openNote();
  await holdVoiceButton(phone);
  await phone.touchMove(await getKeyboardPoint(phone, { x: 100, y: 60 }));
  await phone.touchUp();
  await phone.keyboard.getByText("Translating to German").waitFor();
  await playSpeech(phone, "thank you very much");
  await phone.tap(await phone.getKeyCenter("Tap again to finish"));
  await expect.poll(() => phone.getNoteText(), { timeout: 10_000 }).toBe("Vielen Dank.");
  expect(phone.errors).toEqual([]);
});

// The cancel circle begins 100 points below the keyboard's top edge.
it.each([
  {
    lifted: "starts recording if released outside the cancel area",
    releasePoint: { x: -2, y: 99 },
    expectedLabel: "Tap again to finish",
  },
  {
    lifted: "doesn't start recording if released inside the cancel area",
    releasePoint: { x: -2, y: 101 },
    expectedLabel: "Tap to speak",
  },
  {
    lifted: "doesn't start recording if the system cancels the touch",
    releasePoint: null,
    expectedLabel: "Tap to speak",
  },
])("a long press on the voice button $lifted", async ({ releasePoint, expectedLabel }) => {
  const phone = await openPhone();
  await phone.openNote();
  await holdVoiceButton(phone);
  const translatePoint = await getKeyboardPoint(phone, { x: 100, y: 80 });
  await phone.touchMove(await getKeyboardPoint(phone, releasePoint ?? { x: -100, y: 60 }));
  if (releasePoint) await phone.touchUp();
  else await phone.cancelTouches();
  // The dictation modes are still fading out, and must ignore this tap.
  await phone.tap(translatePoint);
  const dictateOption = phone.keyboard.getByText("Dictate", { exact: true });
  await expect.poll(() => dictateOption.count()).toBe(0);
  await phone.keyboard.getByLabel(expectedLabel, { exact: true }).waitFor();
  const countRecordingStarts = () =>
    phone.page.evaluate(
      () => window.phone.log().filter(({ name }) => name.endsWith(".startRecording")).length,
    );
  await expect.poll(countRecordingStarts).toBe(expectedLabel === "Tap to speak" ? 0 : 1);
});

it("long-pressing the @ key, sliding to a symbol and releasing types that symbol", async () => {
  const phone = await openPhone();
  await phone.openNote();
  const symbolsKeyCenter = await getCenter(phone.keyboard.getByTestId("symbols"));
  const questionMark = phone.keyboard.getByText("?", { exact: true });
  const holdSymbolsKey = async () => {
    await phone.touchDown(symbolsKeyCenter);
    await questionMark.waitFor();
    // Move the finger far above the symbols, because only its horizontal position matters.
    await phone.touchMove({ x: symbolsKeyCenter.x - 96, y: symbolsKeyCenter.y - 150 });
  };
  await holdSymbolsKey();
  await phone.cancelTouches();
  await expect.poll(() => questionMark.count()).toBe(0);
  await holdSymbolsKey();
  await phone.touchUp();
  await expect.poll(() => questionMark.count()).toBe(0);
  expect(await phone.getNoteText()).toBe("?");
});
