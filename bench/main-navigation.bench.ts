import { setTimeout } from "node:timers/promises";
import { getCenter, launchPhone, type PhoneInBrowser } from "../e2e/PhoneInBrowser";
import { buildTestPages, TEST_PAGES_BUILD_FOLDER } from "../e2e/testPages/build";
import { countFrames, formatLateShare } from "./frames";
import { getRoundCount, printResult, summarizeTimes } from "./report";

const ROUNDS = getRoundCount(20);
/** Longer than any of the movements. */
const ANIMATION_WAIT_MS = 400;

/** What a person feels of the main app: the answer to a press, movements, and how soon it is there. */
export default async function benchmarkMainNavigation(): Promise<void> {
  await buildTestPages();
  const phone = await launchPhone({}, { webBuildFolder: TEST_PAGES_BUILD_FOLDER });
  const readyTimes: number[] = [];
  const restartTimes: number[] = [];
  const returnTimes: number[] = [];
  for (let round = 0; round < ROUNDS / 4; round++) {
    await phone.page.reload();
    readyTimes.push(
      await phone.page.evaluate(() => window.phone.ready.then(() => performance.now())),
    );
    restartTimes.push(await measureRestart(phone));
    await phone.page.evaluate(() => window.phone.home());
    await setTimeout(ANIMATION_WAIT_MS);
    returnTimes.push(await measureReturn(phone));
  }

  await runInMainApp(phone, (app) => app.openPage("Settings"));
  await setTimeout(ANIMATION_WAIT_MS);
  const pressFrameCounts = await countFramesUntilPressed(phone);

  const devtools = await phone.page.context().newCDPSession(phone.page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  const measureLateFrames = async (...steps: ((app: Window["testApi"]) => unknown)[]) => {
    const frameCounts = await countFrames(phone, async () => {
      for (let round = 0; round < ROUNDS; round++) {
        for (const step of steps) {
          await runInMainApp(phone, step);
          await setTimeout(ANIMATION_WAIT_MS);
        }
      }
    });
    return formatLateShare(frameCounts);
  };
  const idleLateFrames = await measureLateFrames(() => {});
  const pageLateFrames = await measureLateFrames(
    ({ navigationRef }) => navigationRef.navigate("About"),
    ({ navigationRef }) => navigationRef.goBack(),
  );
  const sheetLateFrames = await measureLateFrames(
    ({ GlobalActionSheet }) =>
      GlobalActionSheet.showOptions({ options: [{ text: "One" }, { text: "Two" }] }),
    ({ GlobalActionSheet }) => GlobalActionSheet.close(),
  );

  const formatTimes = (times: number[]) => {
    const { median, p95 } = summarizeTimes(times);
    return `${median.toFixed(0)}, 95th ${p95.toFixed(0)}`;
  };
  printResult("frames from a touch to the pressed look", formatTimes(pressFrameCounts), "1");
  printResult("late frames while pages open and close", pageLateFrames, "5 in 100");
  printResult("the same while a sheet does", sheetLateFrames, "5 in 100");
  printResult("the same while nothing moves", idleLateFrames, "that");
  printResult("restarted, its page is there after", `${formatTimes(restartTimes)} ms`, "1000 ms");
  printResult("back from the home screen after", `${formatTimes(returnTimes)} ms`, "100 ms");
  printResult("the phone is ready after", `${formatTimes(readyTimes)} ms`, "3000 ms");
  await phone.close();
}

const runInMainApp = (phone: PhoneInBrowser, step: (app: Window["testApi"]) => unknown) =>
  phone.page.evaluate((step) => {
    // biome-ignore lint/security/noGlobalEval: a function cannot cross into the page
    eval(`(${step})`)((window.frames as unknown as { main: Window }).main.testApi);
  }, `${step}`);

const measureRestart = (phone: PhoneInBrowser) =>
  phone.page.evaluate(async () => {
    window.phone.show("main");
    const start = performance.now();
    await window.phone.restart("main");
    const { main } = window.frames as unknown as { main: Window };
    const getCurrentPage = () => main.testApi?.navigationRef.getCurrentRoute()?.name;
    while (getCurrentPage() === undefined || getCurrentPage() === "Init")
      await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });

const measureReturn = (phone: PhoneInBrowser) =>
  phone.page.evaluate(async () => {
    const start = performance.now();
    window.phone.show("main");
    for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });

/** Counted in the app itself, from the touch that it gets. */
async function countFramesUntilPressed(phone: PhoneInBrowser): Promise<number[]> {
  const button = await getCenter(phone.mainApp.getByText("Toast", { exact: true }));
  await phone.page.evaluate(() => {
    const { main: app } = window.frames as unknown as { main: Window & typeof globalThis };
    const counts: number[] = [];
    Object.assign(window, { counts });
    app.addEventListener(
      "touchstart",
      ({ target }) => {
        const pressed = (target as Element).closest("[role=button]") as Element;
        let frames = 0;
        const checkFrame = () => {
          frames++;
          if (app.getComputedStyle(pressed).opacity === "1") app.requestAnimationFrame(checkFrame);
          else counts.push(frames);
        };
        app.requestAnimationFrame(checkFrame);
      },
      true,
    );
  });
  for (let round = 0; round < ROUNDS; round++) {
    await phone.touchDown(button);
    await setTimeout(100);
    await phone.touchUp();
    await setTimeout(100);
  }
  return phone.page.evaluate(() => (window as unknown as { counts: number[] }).counts);
}
