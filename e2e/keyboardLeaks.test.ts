import { expect, it } from "vitest";
import { trackLeaks } from "./leaks";
import type { PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";

const SHOWINGS = 500;

const showAndHide = (phone: PhoneInBrowser, times: number) =>
  phone.page.evaluate(async (times) => {
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    const isDrawn = () => frame?.contentDocument?.querySelector('[data-testid="return"]') != null;
    const turn = () => new Promise((resolve) => setTimeout(resolve, 1));
    for (let count = 0; count < times; count++) {
      window.phone.keyboard.show();
      while (!isDrawn()) await turn();
      window.phone.keyboard.hide();
      while (isDrawn()) await turn();
    }
  }, times);

it("leaves nothing behind when it hides, however often", { timeout: 600_000 }, async () => {
  const phone = await openPhone();
  const measure = await trackLeaks(phone, "keyboard");
  // The phone's own log is full by then.
  await showAndHide(phone, 200);
  const before = await measure();
  await showAndHide(phone, SHOWINGS);
  const after = await measure();
  expect(after.timers).toBe(0);
  // The browser itself keeps a little, and not always the same.
  expect(after.views - before.views).toBeLessThan(SHOWINGS);
  expect(after.listeners - before.listeners).toBeLessThan(SHOWINGS);
  expect(after.kilobytes - before.kilobytes).toBeLessThan(SHOWINGS);
  expect(phone.errors).toEqual([]);
});
