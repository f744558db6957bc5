import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter, getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";

const DICTATION_SOCKET_PATH = "/ws/rt_voice_flow";
const SLOW_TEXT_COUNT = Number(process.env.SLOW_TEXT_ROUNDS ?? 3);
const SERVER_TIMEOUT_OPTIONS = { timeout: 20_000 };

const waitUntilIdle = (phone: PhoneInBrowser) =>
  phone.keyboard.getByLabel("Tap to speak", { exact: true }).waitFor();

const getButtonCenter = async (phone: PhoneInBrowser, id: string) =>
  getCenter(phone.keyboard.getByTestId(id));

/** Dictates a sentence: taps the voice button, speaks, and taps again. */
async function dictate(phone: PhoneInBrowser, text: string): Promise<void> {
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await playSpeech(phone, text);
  await phone.tap(await phone.getKeyCenter("Tap again to finish"));
}

/** Taps several elements before React can re-render. */
const tapWithoutRendering = (phone: PhoneInBrowser, ...selectors: string[]) =>
  phone.keyboard.locator("body").evaluate((body, selectors) => {
    for (const selector of selectors) {
      const target = body.querySelector(selector);
      if (!target) throw new Error(`No element matches the selector ${selector}`);
      const { x, y, width, height } = target.getBoundingClientRect();
      const center = { clientX: x + width / 2, clientY: y + height / 2 };
      for (const type of ["pointerdown", "pointerup"]) {
        target.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 9, ...center }));
      }
    }
  }, selectors);

const getMicrophoneStatus = (phone: PhoneInBrowser) =>
  phone.page.evaluate(async () => {
    const state = await window.phone.storage.get("microphoneRecorderState");
    return (state as { status: string }).status;
  });

it("the first undo reverts the rewrite of a dictation, and the second one removes the dictation", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openNote("Hello.");
  const expectText = (text: string) =>
    expect.poll(() => phone.getNoteText(), SERVER_TIMEOUT_OPTIONS).toBe(text);
  await dictate(phone, "where is the station");
  await expectText("Hello. Where is the station?");
  await phone.tap(await phone.getKeyCenter("Speak to edit"));
  await playSpeech(phone, "make it upper case");
  const finishButton = phone.keyboard.getByRole("button", { name: "Tap again to finish" });
  await phone.tap(await getCenter(finishButton));
  await expectText("Hello. WHERE IS THE STATION?");
  await phone.tap(await getButtonCenter(phone, "undo"));
  await expectText("Hello. Where is the station?");
  await phone.tap(await getButtonCenter(phone, "undo"));
  await expectText("Hello.");
  await phone.tap(await getButtonCenter(phone, "redo"));
  await expectText("Hello. Where is the station?");
  expect(phone.errors).toEqual([]);
});

it.each(["before the user speaks", "after the user has spoken", "while the transcript is awaited"])(
  "the user can cancel a dictation %s",
  async (stage) => {
    const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
    phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", delay: 500 });
    await phone.openNote();
    if (stage.includes("before")) {
      // The page tabs are still visible right after the tap on the voice button. Tapping one must
      // not switch the page during the recording.
      await tapWithoutRendering(phone, '[aria-label="Tap to speak"]', '[data-testid="page-1"]');
    } else {
      await phone.tap(await phone.getKeyCenter("Tap to speak"));
      await playSpeech(phone, "where is the station");
    }
    if (stage.includes("awaited")) await phone.tap(await phone.getKeyCenter("Tap again to finish"));
    await phone.tap(await getButtonCenter(phone, "cancel-recording"));
    await waitUntilIdle(phone);
    // The note must contain only the next dictation's text.
    await dictate(phone, "thank you for dinner");
    await expect.poll(() => phone.getNoteText(), SERVER_TIMEOUT_OPTIONS).not.toBe("");
    expect(await phone.getNoteText()).toBe("Thank you for dinner.");
  },
);

it("the voice page's buttons are fully opaque even if a page switch interrupted their fade-in", async () => {
  const phone = await openPhone();
  await phone.openNote();
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await playSpeech(phone, "hello");
  await phone.tap(await getButtonCenter(phone, "cancel-recording"));
  await phone.swipeHorizontally(await getButtonCenter(phone, "delete"), -220);
  await phone.switchKeyboardPage(0);
  const getOpacity = () =>
    phone.keyboard.getByTestId("return").evaluate((element) => {
      let opacity = 1;
      for (let ancestor: Element | null = element; ancestor; ancestor = ancestor.parentElement) {
        opacity *= Number(getComputedStyle(ancestor).opacity);
      }
      return opacity;
    });
  await expect.poll(getOpacity).toBe(1);
});

it("stops recording when the keyboard closes", async () => {
  const phone = await openPhone();
  await phone.openNote();
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await playSpeech(phone, "where is the station");
  await phone.page.evaluate(() => window.phone.keyboard.hide());
  await expect.poll(() => getMicrophoneStatus(phone)).toBe("idle");
  await phone.openNote("Hello");
  await waitUntilIdle(phone);
  expect(await phone.getNoteText()).toBe("Hello");
});

it("if the connection is lost while recording, retrying the dictation inserts the full transcript", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openNote();
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await playSpeech(phone, "where is the station");
  await phone.page.evaluate(() => window.phone.set({ online: false }));
  // Use a sentence that the speech recognition understands reliably. Others sometimes fail, for
  // example "thank you for dinner" once in 30 times.
  await playSpeech(phone, "please start without me");
  await phone.tap(await phone.getKeyCenter("Tap again to finish"));
  const retryButton = phone.keyboard.getByText("Retry");
  await retryButton.waitFor();
  await phone.page.evaluate(() => window.phone.set({ online: true }));
  await phone.tap(await getCenter(retryButton));
  await expect
    .poll(() => phone.getNoteText(), SERVER_TIMEOUT_OPTIONS)
    .toMatch(/station.+please start without me\.$/i);
});

it("inserts the text of every dictation on a very slow device (20x CPU throttling)", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openNote();
  const devtools = await phone.page.context().newCDPSession(phone.page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 20 });
  let expectedText = "";
  for (let count = 1; count <= SLOW_TEXT_COUNT; count++) {
    phone.server.control.addRule({
      path: DICTATION_SOCKET_PATH,
      at: "result",
      text: `Number ${count}.`,
    });
    await phone.tap(await phone.getKeyCenter("Tap to speak"));
    await phone.page.waitForTimeout(800);
    await phone.tap(await phone.getKeyCenter("Tap again to finish"));
    expectedText += `Number ${count}.`;
    await expect.poll(() => phone.getNoteText(), SERVER_TIMEOUT_OPTIONS).toBe(expectedText);
  }
}, 600_000);

it("double-tapping the voice button doesn't stop the recording that the first tap started", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openNote();
  const voiceButtonCenter = await phone.getKeyCenter("Tap to speak");
  const tapTime = Date.now() / 1000;
  const finishButton = phone.keyboard.getByLabel("Tap again to finish", { exact: true });
  await phone.tapAtTime(voiceButtonCenter, tapTime);
  await playSpeech(phone, "hello");
  await phone.tapAtTime(voiceButtonCenter, tapTime + 0.2);
  await phone.page.waitForTimeout(300);
  await finishButton.waitFor({ timeout: 1000 });
  await phone.tapAtTime(voiceButtonCenter, tapTime + 2);
  await expect.poll(() => phone.getNoteText(), SERVER_TIMEOUT_OPTIONS).not.toBe("");
});

it("double-tapping a button doesn't press the button that appears in its place after the first tap", async () => {
  const phone = await openPhone({
    ...COMPUTER_MICROPHONE_OFF,
    screen: { width: 320, height: 640 },
  });
  const { control } = phone.server;
  await phone.openNote();
  const doubleTapRightEnd = async (locator: Locator) => {
    const bounds = await locator.boundingBox();
    if (!bounds) throw new Error("The element is not visible.");
    // Tap the element's right end, because the cancel button appears there.
    const rightEnd = { x: bounds.x + bounds.width - 2, y: bounds.y + bounds.height / 2 };
    await phone.tap(rightEnd);
    await phone.page.waitForTimeout(100);
    await phone.tap(rightEnd);
  };
  const recordSentence = async () => {
    // Wait, so that the next tap doesn't count as the second tap of a double tap.
    await phone.page.waitForTimeout(450);
    await phone.tap(await phone.getKeyCenter("Tap to speak"));
    await playSpeech(phone, "where is the station");
  };
  const failDictation = async () => {
    control.addRule({ path: DICTATION_SOCKET_PATH, at: "result", close: { code: 1011 } });
    await recordSentence();
    await phone.tap(await phone.getKeyCenter("Tap again to finish"));
  };
  const { keyboard } = phone;
  await failDictation();
  control.addRule({ path: "/ai/voice_flow", delay: 500 });
  await doubleTapRightEnd(keyboard.getByRole("button", { name: "Retry" }));
  await expect
    .poll(() => phone.getNoteText(), SERVER_TIMEOUT_OPTIONS)
    .toBe("Where is the station?");
  await failDictation();
  await doubleTapRightEnd(keyboard.getByTestId("close-notice"));
  control.addRule({ path: DICTATION_SOCKET_PATH, at: "result", delay: 1500, text: "Hello." });
  await recordSentence();
  const setMicrophoneTaken = (microphoneTaken: boolean) =>
    phone.page.evaluate((change) => window.phone.set(change), { microphoneTaken });
  await setMicrophoneTaken(true);
  await doubleTapRightEnd(keyboard.getByRole("alert"));
  await expect.poll(() => phone.getNoteText()).toContain("Hello.");
  await setMicrophoneTaken(false);
  await recordSentence();
  await doubleTapRightEnd(keyboard.getByTestId("cancel-recording"));
  await phone.page.waitForTimeout(300);
  await waitUntilIdle(phone);
  const voicePageTab = keyboard.getByTestId("page-0");
  expect(await voicePageTab.getAttribute("aria-selected")).toBe("true");
});

it("shows the Retry button when the server takes too long to transcribe a dictation", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", silent: true });
  await phone.openNote();
  await dictate(phone, "where is the station");
  const retryButton = phone.keyboard.getByText("Retry");
  await retryButton.waitFor({ timeout: 25_000 });
  await phone.tap(await getCenter(retryButton));
  await expect
    .poll(() => phone.getNoteText(), SERVER_TIMEOUT_OPTIONS)
    .toBe("Where is the station?");
});

it.each([
  { without: "a network connection", settings: { online: false } },
  {
    without: "microphone permission",
    settings: { permissions: { microphone: "denied" as const } },
  },
])("tapping the voice button without $without opens the main app", async ({ settings }) => {
  const phone = await openPhone(settings);
  await phone.openNote("Hello");
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await phone.page.locator(".phone[data-front=main]").waitFor();
  await phone.openNote("Hello");
  await waitUntilIdle(phone);
});

it("holding the delete key deletes characters until the key is released", async () => {
  const phone = await openPhone();
  await phone.openNote("one two three four");
  const deleteKeyCenter = await getButtonCenter(phone, "delete");
  const atSignKeyCenter = await getButtonCenter(phone, "symbols");
  // Tap the icon itself. Pressing the key replaces the icon, which must not cancel the tap.
  await phone.tap({ x: deleteKeyCenter.x, y: deleteKeyCenter.y - 6 });
  await phone.tap(atSignKeyCenter);
  await expect.poll(() => phone.getNoteText()).toBe("one two three fou@");
  await phone.touchDown(deleteKeyCenter);
  await expect.poll(async () => (await phone.getNoteText()).length).toBeLessThan(14);
  await phone.touchUp();
  const remainingText = await phone.getNoteText();
  await phone.tap(atSignKeyCenter);
  await expect.poll(() => phone.getNoteText()).toBe(`${remainingText}@`);
});

it("tapping the keyboard's buttons plays no click sounds", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openNote("a");
  for (const name of ["Delete", "English (US)", "Voice", "Tap to speak", "Cancel"]) {
    await phone.tap(await phone.getKeyCenter(name));
  }
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.tap(
    await getStableCenter(phone.mainApp.getByText("History", { exact: true }).last()),
  );
  const getClickSoundApps = async () =>
    (await phone.page.evaluate(() => window.phone.log()))
      .filter(({ name }) => name === "SystemModule.playClickSound")
      .map(({ app }) => app);
  // Only the main app's buttons must make click sounds.
  await expect.poll(getClickSoundApps).toEqual(["main"]);
});
