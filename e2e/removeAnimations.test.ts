import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import { fillHistory } from "./fillHistory";
import { openPhone } from "./openPhone";
import { getCenter, getStableCenter } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";
import { recordAppearances } from "./recordAppearances";

const NO_ANIMATION_SETTINGS = { accessibility: { removeAnimations: true } };

/** Whether the element's HTML changes within 90 frames. */
const isAnimating = (element: Locator) =>
  element.evaluate(async (element) => {
    const renderedHtml = new Set<string>();
    for (let frameCount = 0; frameCount < 90; frameCount++) {
      await new Promise(requestAnimationFrame);
      renderedHtml.add(element.outerHTML);
    }
    return renderedHtml.size > 1;
  });

it("screens, menus and dialogs open without animation when Android's animations are turned off", async () => {
  const phone = await openPhone(NO_ANIMATION_SETTINGS);
  await fillHistory(phone, [{ refined_text: "Said today.", created_at: Date.now() }]);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/history"));
  const { mainApp } = phone;
  // Slow down the CPU, so that the test can detect even a short animation.
  const devtools = await phone.page.context().newCDPSession(phone.page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 8 });
  const expectNoAnimation = async (text: string, trigger: Locator) => {
    const appearances = recordAppearances(mainApp, text);
    await phone.tap(await getStableCenter(trigger.last()));
    expect(await appearances).toHaveLength(1);
  };
  await expectNoAnimation("Delete all", mainApp.getByRole("button", { name: "More" }));
  await expectNoAnimation("Delete all history?", mainApp.getByText("Delete all", { exact: true }));
  await phone.tap(await getStableCenter(mainApp.getByText("Cancel", { exact: true })));
  await phone.tap(await getStableCenter(mainApp.getByText("Account", { exact: true }).last()));
  await expectNoAnimation("Interface language", mainApp.getByText("Settings", { exact: true }));
});

it("the keyboard's swipe guide isn't animated when Android's animations are turned off", async () => {
  const phone = await openPhone(NO_ANIMATION_SETTINGS);
  // Wait until the main app has stored `appOnboardingState` at startup, because it could overwrite
  // the test's value.
  await expect
    .poll(() => phone.page.evaluate(() => JSON.stringify(window.phone.log())))
    .toContain("onAppOnboardingStateUpdate");
  await phone.page.evaluate(() => window.phone.storage.set("appOnboardingState", {}));
  await phone.openNote();
  const guideText = phone.keyboard.getByText("Swipe to switch keyboards");
  await guideText.waitFor();
  expect(await isAnimating(phone.keyboard.locator(".root"))).toBe(false);
});

it("guide videos don't autoplay when Android's animations are turned off", async () => {
  const phone = await openPhone({ ...NO_ANIMATION_SETTINGS, keyboardEnabled: false });
  await phone.page.evaluate(() => window.phone.show("main"));
  const video = phone.mainApp.locator("video");
  const isPaused = () => video.evaluate((element: HTMLVideoElement) => element.paused);
  await expect.poll(() => video.evaluate(({ clientWidth }) => clientWidth)).toBeGreaterThan(0);
  expect(await isPaused()).toBe(true);
  await phone.tap(await getCenter(video));
  await expect.poll(isPaused).toBe(false);
});

it("the voice button doesn't pulse with the audio level when Android's animations are turned off", async () => {
  const phone = await openPhone({ ...COMPUTER_MICROPHONE_OFF, ...NO_ANIMATION_SETTINGS });
  await phone.openNote();
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  const stopButton = phone.keyboard.getByLabel("Tap again to finish");
  await stopButton.waitFor();
  /** Returns the widths of the button and of the disc behind it. */
  const readWidths = () =>
    stopButton.evaluate((button) =>
      [button, ...(button.parentElement?.parentElement?.querySelectorAll("div") ?? [])]
        .map((element) => Math.round(element.getBoundingClientRect().width))
        .filter((width) => width > 100),
    );
  let isSpeaking = true;
  const speech = playSpeech(phone, "where is the station").then(() => {
    isSpeaking = false;
  });
  const widths = new Set<string>();
  while (isSpeaking) widths.add(JSON.stringify(await readWidths()));
  await speech;
  expect([...widths]).toHaveLength(1);
});

/** Returns the values that a style property of the element has until it reaches `finalValue`. */
async function recordStyleValues(
  element: Locator,
  property: "opacity" | "transform",
  finalValue: string,
  trigger: () => Promise<void>,
): Promise<string[] | undefined> {
  const handle = await element.elementHandle();
  const recordedValues = handle?.evaluate(
    async (element, { property, finalValue }) => {
      const values = new Set<string>();
      while (!values.has(finalValue)) {
        values.add((element as HTMLElement).style[property]);
        await new Promise(requestAnimationFrame);
      }
      return [...values];
    },
    { property, finalValue },
  );
  await trigger();
  return recordedValues;
}

it("the voice page's controls change without animation when Android's animations are turned off", async () => {
  const phone = await openPhone(NO_ANIMATION_SETTINGS);
  await phone.openNote();
  const voiceButtonCenter = await phone.getKeyCenter("Tap to speak");
  await phone.touchDown(voiceButtonCenter);
  const cancelArea = phone.keyboard.getByText("Release to cancel").locator("..");
  const cancelAreaPositions = await recordStyleValues(
    cancelArea,
    "transform",
    "translateY(8px)",
    () => phone.touchMove({ x: voiceButtonCenter.x - 100, y: voiceButtonCenter.y - 100 }),
  );
  expect(cancelAreaPositions).toEqual(["translateY(0px)", "translateY(8px)"]);
  await phone.cancelTouches();
  await phone.keyboard.getByText("Dictate", { exact: true }).first().waitFor({ state: "detached" });

  const footer = phone.keyboard.getByTestId("return").locator("..");
  const footerOpacities = await recordStyleValues(footer, "opacity", "0", () =>
    phone.tap(voiceButtonCenter),
  );
  expect(footerOpacities).toEqual(["1", "0"]);
});
