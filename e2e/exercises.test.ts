import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import {
  ONBOARDING_INPUT_VALUE_MAP,
  ONBOARDING_STEP_MAP,
} from "../src/keyboard-engine/onboardingSteps";
import { getCenter, getStableCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { playSpeech, SILENT_MICROPHONE } from "./playSpeech";

const TO_SERVER_AND_BACK = { timeout: 20_000 };
const LETTER =
  "Hi Nora, here's my shopping list, bananas, oat milk, white chocolate... oh, actually, dark chocolate. Thanks, Elias.";

it("teaches a newcomer to dictate and to translate, and then asks its questions", async () => {
  const phone = await openPhone(SILENT_MICROPHONE, { asNew: true });
  const { page, main, keyboard, server } = phone;
  const tap = async (target: Locator) => phone.tap(await getStableCenter(target));
  const button = (name: string) => main.getByRole("button", { name, exact: true }).last();
  const heading = (name: string) => main.getByRole("heading", { name, exact: true }).last();
  const box = main.getByRole("textbox").last();
  const shows = (text: string) =>
    expect.poll(() => box.inputValue(), TO_SERVER_AND_BACK).toBe(text);
  const now = () => page.evaluate(() => Date.now());
  /** Whether the keyboard came and went since then. */
  const movesSince = (since: number) =>
    page.evaluate(
      (since) =>
        window.phone
          .log(since)
          .map(({ name }) => name)
          .filter((name) => /^keyboardDid(Show|Hide)$/.test(name)),
      since,
    );
  await page.evaluate(() => {
    window.phone.set({ permissions: { microphone: "granted" }, keyboardEnabled: true });
    window.phone.show("main");
  });
  await phone.signIn("ada@example.com");
  await tap(button("Agree and Continue"));
  await tap(button("Switch Keyboard"));
  await tap(page.locator(".screen").getByRole("button", { name: "Talvoran", exact: true }));

  await heading("Now, Dictate").waitFor();
  const beforeLetter = await now();
  await tap(button("Continue"));
  const sample = main.getByText("Hi Nora, here's my shopping list");
  // The keyboard has just come up: a finger that is too early meets nothing.
  const microphone = keyboard.getByLabel("Tap to speak", { exact: true });
  await tap(microphone);
  // Whoever follows the lines with a finger keeps the keyboard, and goes on speaking.
  await tap(sample);
  await phone.pull(await getCenter(sample), { x: 0, y: -40 });
  await playSpeech(phone, LETTER);
  await phone.tap(await phone.key("Tap again to finish"));
  await shows(ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION);
  await main.getByText("Watch as Talvoran").waitFor();

  // Taken back, and once more from the beginning.
  await phone.tap(await getCenter(keyboard.getByTestId("undo")));
  await shows("");
  // A second quick tap does not leave the exercise as well.
  const back = await getStableCenter(button("Back"));
  await phone.tap(back);
  await phone.tap(back);
  await sample.waitFor();
  await phone.tap(await phone.key("Tap to speak"));
  await playSpeech(phone, LETTER);
  await phone.tap(await phone.key("Tap again to finish"));
  await shows(ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION);
  expect(await movesSince(beforeLetter)).toEqual(["keyboardDidShow"]);
  // Whoever leaves by the phone's back control finds the keyboard again, too.
  const beforeReturn = await now();
  const front = page.locator(".phone");
  while ((await front.getAttribute("data-front")) === "main") {
    await page.evaluate(() => window.phone.back());
  }
  await page.evaluate(() => window.phone.show("main"));
  await expect.poll(() => movesSince(beforeReturn)).toEqual(["keyboardDidHide", "keyboardDidShow"]);
  await tap(button("Continue"));

  await heading("Now, Translate").waitFor();
  await tap(button("Continue"));
  await tap(main.getByText("Translation target"));
  await tap(main.getByPlaceholder("Search language"));
  await page.keyboard.type("German");
  await tap(main.getByText("German", { exact: true }).last());
  await getStableCenter(button("Continue"));
  const beforeMessage = await now();
  await tap(button("Continue"));
  await phone.press(await getStableCenter(microphone));
  await keyboard.getByText("Release to cancel").waitFor();
  const { x, y } = await getCenter(page.locator(".keyboard"));
  await phone.slide({ x: x + 100, y: y - 80 });
  await phone.lift();
  await playSpeech(phone, "i'll be there in about ten minutes");
  await phone.tap(await phone.key("Tap again to finish"));
  await shows("Ich bin in etwa zehn Minuten da.");
  expect(await movesSince(beforeMessage)).toEqual(["keyboardDidShow"]);
  await tap(button("Continue"));

  const start = await getStableCenter(button("Let's go"));
  // Its cards show their pictures, not a corner of them.
  const widths = await main
    .locator("img")
    .evaluateAll((pictures) => pictures.map(({ clientWidth }) => clientWidth));
  // The widest one is the page's background.
  expect(Math.max(...widths)).toBe(400);
  await phone.tap(start);
  server.control.addRule({ path: "*", times: 0, drop: true });
  // The answers stand in a new order each time.
  const choose = async (answer: string) => {
    await main.getByText(answer).scrollIntoViewIfNeeded();
    await tap(main.getByText(answer));
  };
  await choose("Search engine");
  await tap(button("Continue"));
  await choose("Engineering / Data");
  await tap(button("Start speaking"));
  await main.getByText("Words dictated", { exact: true }).last().waitFor();
  server.control.reset();
  const { user_id } = server.signIn({ email: "ada@example.com" });
  await expect
    .poll(() => server.accounts.surveys(user_id, "onboarding_survey"), TO_SERVER_AND_BACK)
    .toHaveLength(1);
}, 180_000);

it.each([
  { width: 320, height: 640 },
  { width: 360, height: 740 },
])("shows the whole corrected e-mail on a phone of $width × $height points", async (screen) => {
  const appSettings = {
    hasFinishOnboarding: false,
    hasActiveKeyboard: true,
    currentOnboardingStep: ONBOARDING_STEP_MAP.DICTATE,
  };
  const phone = await openPhone({ ...SILENT_MICROPHONE, screen }, { appSettings });
  const { page, main, keyboard, server } = phone;
  // The apps read the screen's size when they start.
  await page.reload();
  await page.evaluate(() => window.phone.ready);
  await page.evaluate(() => window.phone.show("main"));
  const leftOf = async (text: string) => (await main.getByText(text).last().boundingBox())?.x;
  const microphone = await getStableCenter(keyboard.getByLabel("Tap to speak", { exact: true }));
  expect(await leftOf("Hi Nora, here's my shopping list")).toBe(await leftOf("Tap the"));

  const text = ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION;
  server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", text });
  await phone.tap(microphone);
  await page.waitForTimeout(900);
  await phone.tap(await phone.key("Tap again to finish"));
  await main.getByText("Watch as Talvoran").waitFor();
  const box = main.getByRole("textbox").last();
  await expect.poll(() => box.inputValue()).toBe(text);
  const hidden = () => box.evaluate((drawn) => drawn.scrollHeight - drawn.clientHeight);
  await expect.poll(hidden).toBe(0);
});

it("goes on with an exercise where the keyboard has asked for a language", async () => {
  const appSettings = {
    hasFinishOnboarding: false,
    hasActiveKeyboard: true,
    currentOnboardingStep: ONBOARDING_STEP_MAP.TRANSLATE,
  };
  const phone = await openPhone(SILENT_MICROPHONE, { appSettings });
  const { page, main } = phone;
  const isKeyboardUp = () => page.locator(".keyboard").getAttribute("data-shown");
  await page.evaluate(() => window.phone.show("main"));
  await expect.poll(isKeyboardUp).toBe("true");
  await page.evaluate(() => window.phone.open("talvoran://translation-language"));
  await phone.tap(await getStableCenter(main.getByText("Albanian")));
  await main.getByText("Albanian").waitFor({ state: "hidden" });
  await expect.poll(isKeyboardUp).toBe("true");
});

it("shows on the keyboard what to do in each exercise", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  const { page, keyboard } = phone;
  const field = await phone.showMainField();
  const { DICTATE, EDIT_DICTATION, EDIT_SELECTED, TRANSLATE } = ONBOARDING_STEP_MAP;
  const hints = [
    [DICTATE, "speak-tip", "to speak"],
    [EDIT_DICTATION, "rewrite-tip", "to speak to edit"],
    [EDIT_SELECTED, "rewrite-tip", "to speak to edit"],
    [TRANSLATE, "translation-tip", "Press and hold"],
  ] as const;
  for (const [currentOnboardingStep, tip, text] of hints) {
    await page.evaluate(
      async (progress) => {
        window.phone.keyboard.hide();
        await window.phone.storage.set("appOnboardingState", progress);
      },
      { currentOnboardingStep },
    );
    await phone.tap(await getStableCenter(field));
    await page.keyboard.type("words");
    if (currentOnboardingStep === EDIT_SELECTED) await field.selectText();
    await expect.poll(() => keyboard.getByTestId(tip).textContent()).toContain(text);
  }

  await page.evaluate(() => window.phone.set({ online: false }));
  const microphone = await getStableCenter(keyboard.getByLabel("Tap to speak", { exact: true }));
  await phone.press(microphone);
  await keyboard.getByText("Release to cancel").waitFor();
  await phone.slide({ x: microphone.x + 100, y: microphone.y - 80 });
  await phone.lift();
  await keyboard.getByText("No internet connection").waitFor();
  // The two would lie over each other.
  expect(await keyboard.getByTestId("translation-tip").count()).toBe(0);
  await keyboard.getByTestId("translation-tip").waitFor();
});
