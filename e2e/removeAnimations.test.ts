import type { FrameLocator, Locator } from "playwright-core";
import { expect, it } from "vitest";
import { fillHistory } from "./fillHistory";
import { getCenter, getStableCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";

const SETTINGS = { accessibility: { removeAnimations: true } };

/** Every look that a text has had in the first frames after it came. */
const watchArrival = (app: FrameLocator, text: string) =>
  app.locator("body").evaluate(async (body, text) => {
    const looks = new Set<string>();
    for (let frames = 0; frames < 20; ) {
      await new Promise(requestAnimationFrame);
      const found = body.ownerDocument.evaluate(
        `//*[text()="${text}"]`,
        body,
        null,
        XPathResult.FIRST_ORDERED_NODE_TYPE,
      ).singleNodeValue as Element | null;
      if (!found) continue;
      frames++;
      let opacity = 1;
      for (let view: Element | null = found; view; view = view.parentElement) {
        opacity *= Number(getComputedStyle(view).opacity);
      }
      const { left, top } = found.getBoundingClientRect();
      looks.add(`${Math.round(left)} ${Math.round(top)} ${opacity.toFixed(2)}`);
    }
    return [...looks];
  }, text);

/** Whether anything in it moves by itself. */
const isMoving = (element: Locator) =>
  element.evaluate(async (element) => {
    const looks = new Set<string>();
    for (let frames = 0; frames < 90; frames++) {
      await new Promise(requestAnimationFrame);
      looks.add(element.outerHTML);
    }
    return looks.size > 1;
  });

it("shows pages, menus and dialogs at once without animations", async () => {
  const phone = await openPhone(SETTINGS);
  await fillHistory(phone, [{ refined_text: "Said today.", created_at: Date.now() }]);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/history"));
  const { main } = phone;
  const shows = async (text: string, pressed: Locator) => {
    const looks = watchArrival(main, text);
    await phone.tap(await getStableCenter(pressed.last()));
    expect(await looks).toHaveLength(1);
  };
  await shows("Delete all", main.getByRole("button", { name: "More" }));
  await shows("Delete all history?", main.getByText("Delete all", { exact: true }));
  await phone.tap(await getStableCenter(main.getByText("Cancel", { exact: true })));
  await phone.tap(await getStableCenter(main.getByText("Account", { exact: true }).last()));
  await shows("Interface language", main.getByText("Settings", { exact: true }));
});

it("starts no loops without animations", async () => {
  const phone = await openPhone(SETTINGS);
  // The main app tidies this record when it starts, and would write the old one back.
  await expect
    .poll(() => phone.page.evaluate(() => JSON.stringify(window.phone.log())))
    .toContain("onAppOnboardingStateUpdate");
  await phone.page.evaluate(() => window.phone.storage.set("appOnboardingState", {}));
  await phone.write();
  const guide = phone.keyboard.getByText("Swipe to switch keyboards");
  await guide.waitFor();
  expect(await isMoving(phone.keyboard.locator(".root"))).toBe(false);
});

it("plays a guide's video only when it is tapped, without animations", async () => {
  const phone = await openPhone({ ...SETTINGS, keyboardEnabled: false });
  await phone.page.evaluate(() => window.phone.show("main"));
  const video = phone.main.locator("video");
  const isPaused = () => video.evaluate((element: HTMLVideoElement) => element.paused);
  await expect.poll(() => video.evaluate(({ clientWidth }) => clientWidth)).toBeGreaterThan(0);
  expect(await isPaused()).toBe(true);
  await phone.tap(await getCenter(video));
  await expect.poll(isPaused).toBe(false);
});
