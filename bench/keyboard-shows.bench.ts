import { type PhoneInBrowser, startPhone } from "../e2e/PhoneInBrowser";
import { compare, goal, rounds, summary } from "./report";

const STARTS = rounds(7);
const SHOWINGS = rounds(60);

/** From the moment at which the phone shows the keyboard to its first whole picture. */
export default async function keyboardShows(): Promise<void> {
  const phone = await startPhone();
  const first: number[] = [];
  for (let start = 0; start < STARTS; start++) {
    await phone.page.reload();
    await phone.page.evaluate(() => window.phone.ready);
    await phone.page.waitForTimeout(500);
    first.push(...(await showings(phone, 1)).keyboard);
  }
  const { floor, keyboard } = await showings(phone, SHOWINGS);
  compare(["an empty view", floor], ["the keyboard", keyboard]);
  const figure = (times: number[]) => {
    const { median, p95 } = summary(times);
    return `${median.toFixed(0)}, 95th ${p95.toFixed(0)} ms`;
  };
  goal("the first whole picture", figure(keyboard), "50 ms");
  goal("the same after the phone's start", figure(first), "50 ms");
  await phone.close();
}

function showings(phone: PhoneInBrowser, count: number) {
  return phone.page.evaluate(async (count) => {
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    const keyboard = frame?.contentWindow as Window & {
      scheduler: { postTask(run: () => void, how: object): Promise<void> };
    };
    /** After the next picture of the keyboard's frame, and before anything else there. */
    const picture = async () => {
      await new Promise(requestAnimationFrame);
      await keyboard.scheduler.postTask(() => {}, { priority: "user-blocking" });
    };
    const pause = () => new Promise((resolve) => setTimeout(resolve, 80));
    const isWhole = () =>
      ["page-1", "return"].every((id) => keyboard.document.querySelector(`[data-testid="${id}"]`));

    const times = { floor: [] as number[], keyboard: [] as number[] };
    for (let showing = 0; showing < count; showing++) {
      const start = performance.now();
      const view = keyboard.document.createElement("div");
      view.style.cssText = "position:absolute;inset:0;background:#eee";
      keyboard.document.body.append(view);
      await picture();
      times.floor.push(performance.now() - start);
      view.remove();
      await pause();

      const before = window.phone.log().length;
      window.phone.keyboard.show();
      do await picture();
      while (!isWhole());
      const end = Date.now();
      const event = window.phone
        .log()
        .slice(before)
        .find(({ name }) => name === "onKeyboardWillShow");
      times.keyboard.push(end - (event?.time ?? Number.NaN));
      await pause();
      window.phone.keyboard.hide();
      await pause();
    }
    return times;
  }, count);
}
