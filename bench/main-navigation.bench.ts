import { setTimeout } from "node:timers/promises";
import { getCenter, launchPhone, type PhoneInBrowser } from "../e2e/PhoneInBrowser";
import { buildTestPages, TEST_PAGES_BUILD_FOLDER } from "../e2e/testPages/build";
import { countFrames, formatDroppedFramePercentage } from "./frames";
import { getRepetitionCount, printResult, summarizeTimes } from "./report";

const ROUNDS = getRepetitionCount(20);
/** How long to wait for an animation to end. No animation takes longer. */
const ANIMATION_WAIT_MS = 400;

/**
 * Measures how fast the main app starts and responds to a touch, and how many frames of its
 * animations are late.
 */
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
    restartTimes.push(await measureMainAppRestart(phone));
    await phone.page.evaluate(() => window.phone.home());
    await setTimeout(ANIMATION_WAIT_MS);
    returnTimes.push(await measureReturnFromHomeScreen(phone));
  }

  await runInMainApp(phone, (app) => app.openPage("Settings"));
  await setTimeout(ANIMATION_WAIT_MS);
  const pressFrameCounts = await countFramesUntilPressFeedback(phone);

  const devtools = await phone.page.context().newCDPSession(phone.page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  const measureDroppedFrames = async (...steps: ((app: Window["testApi"]) => unknown)[]) => {
    const frameCounts = await countFrames(phone, async () => {
      for (let round = 0; round < ROUNDS; round++) {
        for (const step of steps) {
          await runInMainApp(phone, step);
          await setTimeout(ANIMATION_WAIT_MS);
        }
      }
    });
    return formatDroppedFramePercentage(frameCounts);
  };
  const idleDroppedFrames = await measureDroppedFrames(() => {});
  const pageDroppedFrames = await measureDroppedFrames(
    ({ navigationRef }) => navigationRef.navigate("About"),
    ({ navigationRef }) => navigationRef.goBack(),
  );
  const sheetDroppedFrames = await measureDroppedFrames(
    ({ GlobalActionSheet }) =>
      GlobalActionSheet.showOptions({ options: [{ text: "One" }, { text: "Two" }] }),
    ({ GlobalActionSheet }) => GlobalActionSheet.close(),
  );

  const formatTimes = (times: number[]) => {
    const { median, p95 } = summarizeTimes(times);
    return `${median.toFixed(0)}, p95 ${p95.toFixed(0)}`;
  };
  printResult("frames from touch to pressed button", formatTimes(pressFrameCounts), "1");
  printResult("dropped frames while pages open and close", pageDroppedFrames, "5 %");
  printResult("dropped frames while a sheet opens and closes", sheetDroppedFrames, "5 %");
  printResult("dropped frames while nothing moves", idleDroppedFrames, "none (for comparison)");
  printResult("restarting the main app", `${formatTimes(restartTimes)} ms`, "1000 ms");
  printResult("returning from the home screen", `${formatTimes(returnTimes)} ms`, "100 ms");
  printResult("starting the simulator", `${formatTimes(readyTimes)} ms`, "3000 ms");
  await phone.close();
}

const runInMainApp = (phone: PhoneInBrowser, step: (app: Window["testApi"]) => unknown) =>
  phone.page.evaluate((step) => {
    // biome-ignore lint/security/noGlobalEval: only the source text of a function can be sent to the page.
    eval(`(${step})`)((window.frames as unknown as { main: Window }).main.testApi);
  }, `${step}`);

const measureMainAppRestart = (phone: PhoneInBrowser) =>
  phone.page.evaluate(async () => {
    window.phone.show("main");
    const start = performance.now();
    await window.phone.restart("main");
    const { main } = window.frames as unknown as { main: Window };
    const getCurrentRouteName = () => main.testApi?.navigationRef.getCurrentRoute()?.name;
    while (getCurrentRouteName() === undefined || getCurrentRouteName() === "Init")
      await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });

const measureReturnFromHomeScreen = (phone: PhoneInBrowser) =>
  phone.page.evaluate(async () => {
    const start = performance.now();
    window.phone.show("main");
    for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });

/** Counts the frames from the touch event in the app until the button looks pressed. */
async function countFramesUntilPressFeedback(phone: PhoneInBrowser): Promise<number[]> {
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
