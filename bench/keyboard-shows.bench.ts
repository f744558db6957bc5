import { startPhone } from "../e2e/PhoneInBrowser";
import { compare, goal, summary } from "./report";

const SHOWINGS = 60;

/** From the moment at which the phone shows the keyboard to its first whole picture. */
export default async function keyboardShows(): Promise<void> {
  const phone = await startPhone();
  await phone.write();
  const times = await phone.page.evaluate(async (showings) => {
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    const keyboard = frame?.contentWindow as Window & typeof globalThis;
    const nextTask = () =>
      new Promise((resolve) => {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = resolve;
        port2.postMessage(null);
      });
    /** After the next picture that the keyboard's frame draws. */
    const picture = async () => {
      await new Promise((resolve) => keyboard.requestAnimationFrame(resolve));
      await nextTask();
    };
    const pause = () => new Promise((resolve) => setTimeout(resolve, 80));
    const isWhole = () =>
      ["page-1", "return"].every((id) => keyboard.document.querySelector(`[data-testid="${id}"]`));

    const floor: number[] = [];
    const shown: number[] = [];
    for (let count = 0; count < showings; count++) {
      window.phone.keyboard.hide();
      await pause();
      let start = performance.now();
      const view = keyboard.document.createElement("div");
      view.style.cssText = "position:absolute;inset:0;background:#eee";
      keyboard.document.body.append(view);
      await picture();
      floor.push(performance.now() - start);
      view.remove();
      await pause();

      start = performance.now();
      window.phone.keyboard.show();
      do await picture();
      while (!isWhole());
      shown.push(performance.now() - start);
      await pause();
    }
    return { floor, shown };
  }, SHOWINGS);
  compare(["an empty view", times.floor], ["the keyboard", times.shown]);
  goal("the first whole picture", `${summary(times.shown).p95.toFixed(0)} ms`, "50 ms");
  await phone.close();
}
