import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import {
  ONBOARDING_INPUT_VALUE_MAP,
  ONBOARDING_STEP_MAP,
} from "../src/keyboard-engine/onboardingSteps";
import { openPhone } from "./openPhone";
import { getCenter, getStableCenter } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";

const SERVER_TIMEOUT_OPTIONS = { timeout: 20_000 };
const LETTER =
  "Hi Nora, here's my shopping list, bananas, oat milk, white chocolate... oh, actually, dark chocolate. Thanks, Elias.";

it("uploads the onboarding survey when the device is back online", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF, { asNew: true });
  const { page, mainApp, keyboard, server } = phone;
  const tap = async (target: Locator) => phone.tap(await getStableCenter(target));
  const findButton = (name: string) => mainApp.getByRole("button", { name, exact: true }).last();
  const findHeading = (name: string) => mainApp.getByRole("heading", { name, exact: true }).last();
  const textField = mainApp.getByRole("textbox").last();
  const expectText = (text: string) =>
    expect.poll(() => textField.inputValue(), SERVER_TIMEOUT_OPTIONS).toBe(text);
  const getPageTime = () => page.evaluate(() => Date.now());
  /** Returns the keyboard's show and hide events since the given time. */
  const getKeyboardEvents = (since: number) =>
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
  await tap(findButton("Agree and Continue"));
  await tap(findButton("Switch Keyboard"));
  await tap(page.locator(".screen").getByRole("button", { name: "Talvoran", exact: true }));

  await findHeading("Now, Dictate").waitFor();
  const letterStartTime = await getPageTime();
  await tap(findButton("Continue"));
  const sampleText = mainApp.getByText("Hi Nora, here's my shopping list");
  // Use `tap`, because it waits until the keyboard accepts taps. Just after opening, the keyboard
  // ignores them.
  const voiceButton = keyboard.getByLabel("Tap to speak", { exact: true });
  await tap(voiceButton);
  // Users may touch the sample text while reading it aloud. This must not close the keyboard or
  // stop the recording.
  await tap(sampleText);
  await phone.drag(await getCenter(sampleText), { x: 0, y: -40 });
  await playSpeech(phone, LETTER);
  await phone.tap(await phone.getKeyCenter("Tap again to finish"));
  await expectText(ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION);
  await mainApp.getByText("Watch as Talvoran").waitFor();

  // Undo the dictation, then restart the exercise.
  await phone.tap(await getCenter(keyboard.getByTestId("undo")));
  await expectText("");
  // A double tap on "Back" must go back only one step, and not leave the exercise.
  const backButtonCenter = await getStableCenter(findButton("Back"));
  await phone.tap(backButtonCenter);
  await phone.tap(backButtonCenter);
  await sampleText.waitFor();
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await playSpeech(phone, LETTER);
  await phone.tap(await phone.getKeyCenter("Tap again to finish"));
  await expectText(ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION);
  expect(await getKeyboardEvents(letterStartTime)).toEqual(["keyboardDidShow"]);
  // The keyboard must also open when the user leaves the app with the back button and returns.
  const returnStartTime = await getPageTime();
  const phoneElement = page.locator(".phone");
  while ((await phoneElement.getAttribute("data-front")) === "main") {
    await page.evaluate(() => window.phone.back());
  }
  await page.evaluate(() => window.phone.show("main"));
  await expect
    .poll(() => getKeyboardEvents(returnStartTime))
    .toEqual(["keyboardDidHide", "keyboardDidShow"]);
  await tap(findButton("Continue"));

  await findHeading("Now, Translate").waitFor();
  await tap(findButton("Continue"));
  await tap(mainApp.getByText("Translation target"));
  await tap(mainApp.getByPlaceholder("Search language"));
  await page.keyboard.type("German");
  await tap(mainApp.getByText("German", { exact: true }).last());
  await getStableCenter(findButton("Continue"));
  const messageStartTime = await getPageTime();
  await tap(findButton("Continue"));
  await phone.touchDown(await getStableCenter(voiceButton));
  await keyboard.getByText("Release to cancel").waitFor();
  const { x, y } = await getCenter(page.locator(".keyboard"));
  await phone.touchMove({ x: x + 100, y: y - 80 });
  await phone.touchUp();
  await playSpeech(phone, "i'll be there in about ten minutes");
  await phone.tap(await phone.getKeyCenter("Tap again to finish"));
  await expectText("Ich bin in etwa zehn Minuten da.");
  expect(await getKeyboardEvents(messageStartTime)).toEqual(["keyboardDidShow"]);
  await tap(findButton("Continue"));

  const startButtonCenter = await getStableCenter(findButton("Let's go"));
  // The images on the cards must be scaled to fit, not cropped to a corner.
  const imageWidths = await mainApp
    .locator("img")
    .evaluateAll((images) => images.map(({ clientWidth }) => clientWidth));
  // The widest image is the background, which is as wide as the screen.
  expect(Math.max(...imageWidths)).toBe(400);
  await phone.tap(startButtonCenter);
  server.control.addRule({ path: "*", times: 0, drop: true });
  // The answers are in random order, so the right one may have to be scrolled into view.
  const chooseAnswer = async (answer: string) => {
    await mainApp.getByText(answer).scrollIntoViewIfNeeded();
    await tap(mainApp.getByText(answer));
  };
  await chooseAnswer("Search engine");
  await tap(findButton("Continue"));
  await chooseAnswer("Engineering / Data");
  await tap(findButton("Start speaking"));
  await mainApp.getByText("Words dictated", { exact: true }).last().waitFor();
  server.control.resetToDefaults();
  const { user_id } = server.signIn({ email: "ada@example.com" });
  await expect
    .poll(() => server.accounts.getSurveys(user_id, "onboarding_survey"), SERVER_TIMEOUT_OPTIONS)
    .toHaveLength(1);
}, 180_000);

it.each([
  { width: 320, height: 640 },
  { width: 360, height: 740 },
])(
  "the dictated text of the first onboarding exercise fits without scrolling (screen $width × $height pt)",
  async (screen) => {
    const appSettings = {
      hasFinishOnboarding: false,
      hasActiveKeyboard: true,
      currentOnboardingStep: ONBOARDING_STEP_MAP.DICTATE,
    };
    const phone = await openPhone({ ...COMPUTER_MICROPHONE_OFF, screen }, { appSettings });
    const { page, mainApp, keyboard, server } = phone;
    // Reload the apps, because they read the screen size only at startup.
    await page.reload();
    await page.evaluate(() => window.phone.ready);
    await page.evaluate(() => window.phone.show("main"));
    const leftOf = async (text: string) => (await mainApp.getByText(text).last().boundingBox())?.x;
    const microphone = await getStableCenter(keyboard.getByLabel("Tap to speak", { exact: true }));
    expect(await leftOf("Hi Nora, here's my shopping list")).toBe(await leftOf("Tap the"));

    const text = ONBOARDING_INPUT_VALUE_MAP.EDIT_DICTATION;
    server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", text });
    await phone.tap(microphone);
    await page.waitForTimeout(900);
    await phone.tap(await phone.getKeyCenter("Tap again to finish"));
    await mainApp.getByText("Watch as Talvoran").waitFor();
    const box = mainApp.getByRole("textbox").last();
    await expect.poll(() => box.inputValue()).toBe(text);
    const hidden = () => box.evaluate((drawn) => drawn.scrollHeight - drawn.clientHeight);
    await expect.poll(hidden).toBe(0);
  },
);

it("returns to the onboarding's translation exercise after the user has chosen a target language", async () => {
  const appSettings = {
    hasFinishOnboarding: false,
    hasActiveKeyboard: true,
    currentOnboardingStep: ONBOARDING_STEP_MAP.TRANSLATE,
  };
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF, { appSettings });
  const { page, mainApp } = phone;
  const getKeyboardVisibility = () => page.locator(".keyboard").getAttribute("data-shown");
  await page.evaluate(() => window.phone.show("main"));
  await expect.poll(getKeyboardVisibility).toBe("true");
  await page.evaluate(() => window.phone.open("talvoran://translation-language"));
  await phone.tap(await getStableCenter(mainApp.getByText("Albanian")));
  await mainApp.getByText("Albanian").waitFor({ state: "hidden" });
  await expect.poll(getKeyboardVisibility).toBe("true");
});

it("the keyboard shows a matching hint for each onboarding exercise", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  const { page, keyboard } = phone;
  const field = await phone.openMainAppTextField();
  const { DICTATE, EDIT_DICTATION, EDIT_SELECTED, TRANSLATE } = ONBOARDING_STEP_MAP;
  const hints = [
    [DICTATE, "speak-tip", "to speak"],
    [EDIT_DICTATION, "rewrite-tip", "to speak to edit"],
    [EDIT_SELECTED, "rewrite-tip", "to speak to edit"],
    [TRANSLATE, "translation-tip", "Press and hold"],
  ] as const;
  for (const [currentOnboardingStep, tipId, text] of hints) {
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
    await expect.poll(() => keyboard.getByTestId(tipId).textContent()).toContain(text);
  }

  await page.evaluate(() => window.phone.set({ online: false }));
  const voiceButtonCenter = await getStableCenter(
    keyboard.getByLabel("Tap to speak", { exact: true }),
  );
  await phone.touchDown(voiceButtonCenter);
  await keyboard.getByText("Release to cancel").waitFor();
  await phone.touchMove({ x: voiceButtonCenter.x + 100, y: voiceButtonCenter.y - 80 });
  await phone.touchUp();
  await keyboard.getByText("No internet connection").waitFor();
  // The hint must be hidden while the error notice is visible, because they would overlap.
  expect(await keyboard.getByTestId("translation-tip").count()).toBe(0);
  await keyboard.getByTestId("translation-tip").waitFor();
});
