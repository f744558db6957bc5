import { launchPhone, type PhoneInBrowser } from "../e2e/PhoneInBrowser";
import { getRepetitionCount, printComparison, printResult, summarizeTimes } from "./report";

const START_COUNT = getRepetitionCount(7);
const OPEN_COUNT = getRepetitionCount(60);

/**
 * Measures the time from the event that opens the keyboard to the keyboard's first complete frame.
 */
export default async function benchmarkKeyboardOpening(): Promise<void> {
  const phone = await launchPhone();
  const firstTimes: number[] = [];
  for (let start = 0; start < START_COUNT; start++) {
    await phone.page.reload();
    await phone.page.evaluate(() => window.phone.ready);
    await phone.page.waitForTimeout(500);
    firstTimes.push(...(await measureOpening(phone, 1)).keyboard);
  }
  const { baseline, keyboard } = await measureOpening(phone, OPEN_COUNT);
  printComparison(["rendering an empty view", baseline], ["opening the keyboard", keyboard]);
  const formatTimes = (times: number[]) => {
    const { median, p95 } = summarizeTimes(times);
    return `${median.toFixed(0)} ms, p95 ${p95.toFixed(0)} ms`;
  };
  printResult("first complete frame", formatTimes(keyboard), "50 ms");
  printResult("the same after starting the simulator", formatTimes(firstTimes), "50 ms");
  await phone.close();
}

function measureOpening(phone: PhoneInBrowser, count: number) {
  return phone.page.evaluate(async (count) => {
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    const keyboard = frame?.contentWindow as Window & {
      scheduler: { postTask(run: () => void, options: object): Promise<void> };
    };
    /**
     * Resolves after the keyboard's iframe has rendered its next frame, and before any other task
     * runs there.
     */
    const waitForFrame = async () => {
      await new Promise(requestAnimationFrame);
      await keyboard.scheduler.postTask(() => {}, { priority: "user-blocking" });
    };
    const pause = () => new Promise((resolve) => setTimeout(resolve, 80));
    const isFullyRendered = () =>
      ["page-1", "return"].every((id) => keyboard.document.querySelector(`[data-testid="${id}"]`));

    const times = { baseline: [] as number[], keyboard: [] as number[] };
    for (let round = 0; round < count; round++) {
      const start = performance.now();
      const view = keyboard.document.createElement("div");
      view.style.cssText = "position:absolute;inset:0;background:#eee";
      keyboard.document.body.append(view);
      await waitForFrame();
      times.baseline.push(performance.now() - start);
      view.remove();
      await pause();

      const logLength = window.phone.log().length;
      window.phone.keyboard.show();
      do await waitForFrame();
      while (!isFullyRendered());
      const end = Date.now();
      const event = window.phone
        .log()
        .slice(logLength)
        .find(({ name }) => name === "onKeyboardWillShow");
      times.keyboard.push(end - (event?.time ?? Number.NaN));
      await pause();
      window.phone.keyboard.hide();
      await pause();
    }
    return times;
  }, count);
}
