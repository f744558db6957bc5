import { expect, it } from "vitest";
import type { PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";

const SHOWINGS = 500;
const KILOBYTE = 1e3;

/** The keyboard's own timers that have neither run nor been cleared. */
async function countTimers(phone: PhoneInBrowser): Promise<() => Promise<number>> {
  await phone.page.evaluate(() => {
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    const keyboard = frame?.contentWindow as Window & typeof globalThis;
    const open = new Set<unknown>();
    const { setTimeout, clearTimeout, setInterval, clearInterval } = keyboard;
    Object.assign(window, { openTimers: open });
    Object.assign(keyboard, {
      setTimeout(run: () => void, delay?: number) {
        const timer = setTimeout(() => {
          open.delete(timer);
          run();
        }, delay);
        open.add(timer);
        return timer;
      },
      setInterval(run: () => void, delay?: number) {
        const timer = setInterval(run, delay);
        open.add(timer);
        return timer;
      },
      clearTimeout(timer: number) {
        open.delete(timer);
        clearTimeout(timer);
      },
      clearInterval(timer: number) {
        open.delete(timer);
        clearInterval(timer);
      },
    });
  });
  return () =>
    phone.page.evaluate(() => (window as unknown as { openTimers: Set<unknown> }).openTimers.size);
}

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

it("leaves nothing behind when it hides, however often", { timeout: 180_000 }, async () => {
  const phone = await openPhone();
  const openTimers = await countTimers(phone);
  const devtools = await phone.page.context().newCDPSession(phone.page);
  await devtools.send("Performance.enable");
  const measure = async () => {
    // What the last hiding has ended comes to rest.
    await phone.page.waitForTimeout(1500);
    for (let time = 0; time < 3; time++) await devtools.send("HeapProfiler.collectGarbage");
    const { metrics } = await devtools.send("Performance.getMetrics");
    const of = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? 0;
    return {
      timers: await openTimers(),
      views: of("Nodes"),
      listeners: of("JSEventListeners"),
      kilobytes: of("JSHeapUsedSize") / KILOBYTE,
    };
  };
  // The phone's own log is full by then.
  await showAndHide(phone, 200);
  const before = await measure();
  await showAndHide(phone, SHOWINGS);
  const after = await measure();
  expect(after.timers).toBe(0);
  // The browser itself keeps a little, and not always the same.
  expect(after.views - before.views).toBeLessThan(SHOWINGS);
  expect(after.listeners - before.listeners).toBeLessThan(SHOWINGS);
  expect(after.kilobytes - before.kilobytes).toBeLessThan(6 * SHOWINGS);
  expect(phone.errors).toEqual([]);
});
