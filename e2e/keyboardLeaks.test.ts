import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import type { PhoneInBrowser } from "./PhoneInBrowser";
import { trackLeaks } from "./trackLeaks";

const OPEN_COUNT = 500;

const showAndHideKeyboard = (phone: PhoneInBrowser, times: number) =>
  phone.page.evaluate(async (times) => {
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    const findElement = (selector: string) => frame?.contentDocument?.querySelector(selector);
    // Ignore the copy that the simulator shows while the keyboard slides out.
    const isRendered = () => findElement('[data-testid="return"]:not([inert] *)') != null;
    const waitForTask = () => new Promise((resolve) => setTimeout(resolve, 1));
    for (let count = 0; count < times; count++) {
      window.phone.keyboard.show();
      while (!isRendered()) await waitForTask();
      window.phone.keyboard.hide();
      while (isRendered()) await waitForTask();
    }
    while (findElement("[inert]")) await waitForTask();
  }, times);

it("closing the keyboard releases its timers, views and memory", {
  timeout: 600_000,
}, async () => {
  const phone = await openPhone();
  const measure = await trackLeaks(phone, "keyboard");
  // Fill the simulator's log up to its maximum length, so that it doesn't grow during the
  // measurement.
  await showAndHideKeyboard(phone, 200);
  const before = await measure();
  await showAndHideKeyboard(phone, OPEN_COUNT);
  const after = await measure();
  expect(after.timers).toBe(0);
  // Tolerate a small difference, because the browser itself retains a varying number of objects.
  expect(after.views - before.views).toBeLessThan(OPEN_COUNT);
  expect(after.listeners - before.listeners).toBeLessThan(OPEN_COUNT);
  expect(after.kilobytes - before.kilobytes).toBeLessThan(OPEN_COUNT);
  expect(phone.errors).toEqual([]);
});
