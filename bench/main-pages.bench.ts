import { setTimeout } from "node:timers/promises";
import { buildContactSheet, CONTACT_SHEET_FOLDER } from "../e2e/contactSheet/build";

import { getCenter, type PhoneInBrowser, startPhone } from "../e2e/PhoneInBrowser";
import { countFrames, lateShare } from "./frames";
import { goal, rounds, summary } from "./report";

const TIMES = rounds(20);
/** Longer than any of the movements. */
const MOVEMENT = 400;

/** What a person feels of the main app: the answer to a press, movements, and how soon it is there. */
export default async function mainPages(): Promise<void> {
  await buildContactSheet();
  const phone = await startPhone({}, { webFolder: CONTACT_SHEET_FOLDER });
  const ready: number[] = [];
  const restart: number[] = [];
  const back: number[] = [];
  for (let time = 0; time < TIMES / 4; time++) {
    await phone.page.reload();
    ready.push(await phone.page.evaluate(() => window.phone.ready.then(() => performance.now())));
    restart.push(await restartMain(phone));
    await phone.page.evaluate(() => window.phone.home());
    await setTimeout(MOVEMENT);
    back.push(await showMain(phone));
  }

  await inApp(phone, (app) => app.open("Settings"));
  await setTimeout(MOVEMENT);
  const frames = await framesToPress(phone);

  const devtools = await phone.page.context().newCDPSession(phone.page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  const moving = async (...steps: ((app: Window["app"]) => unknown)[]) => {
    const counted = await countFrames(phone, async () => {
      for (let time = 0; time < TIMES; time++) {
        for (const step of steps) {
          await inApp(phone, step);
          await setTimeout(MOVEMENT);
        }
      }
    });
    return lateShare(counted);
  };
  const still = await moving(() => {});
  const pages = await moving(
    ({ navigationRef }) => navigationRef.navigate("About"),
    ({ navigationRef }) => navigationRef.goBack(),
  );
  const sheets = await moving(
    ({ GlobalActionSheet }) =>
      GlobalActionSheet.showOptions({ options: [{ text: "One" }, { text: "Two" }] }),
    ({ GlobalActionSheet }) => GlobalActionSheet.close(),
  );

  const figure = (times: number[]) => {
    const { median, p95 } = summary(times);
    return `${median.toFixed(0)}, 95th ${p95.toFixed(0)}`;
  };
  goal("frames from a touch to the pressed look", figure(frames), "1");
  goal("late frames while pages open and close", pages, "5 in 100");
  goal("the same while a sheet does", sheets, "5 in 100");
  goal("the same while nothing moves", still, "that");
  goal("restarted, its page is there after", `${figure(restart)} ms`, "1000 ms");
  goal("back from the home screen after", `${figure(back)} ms`, "100 ms");
  goal("the phone is ready after", `${figure(ready)} ms`, "3000 ms");
  await phone.close();
}

const inApp = (phone: PhoneInBrowser, step: (app: Window["app"]) => unknown) =>
  phone.page.evaluate((step) => {
    // biome-ignore lint/security/noGlobalEval: a function cannot cross into the page
    eval(`(${step})`)((window.frames as unknown as { main: Window }).main.app);
  }, `${step}`);

const restartMain = (phone: PhoneInBrowser) =>
  phone.page.evaluate(async () => {
    window.phone.show("main");
    const start = performance.now();
    await window.phone.restart("main");
    const { main } = window.frames as unknown as { main: Window };
    const page = () => main.app?.navigationRef.getCurrentRoute()?.name;
    while (page() === undefined || page() === "Init") await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });

const showMain = (phone: PhoneInBrowser) =>
  phone.page.evaluate(async () => {
    const start = performance.now();
    window.phone.show("main");
    for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  });

/** Counted in the app itself, from the touch that it gets. */
async function framesToPress(phone: PhoneInBrowser): Promise<number[]> {
  const button = await getCenter(phone.main.getByText("Toast", { exact: true }));
  await phone.page.evaluate(() => {
    const { main: app } = window.frames as unknown as { main: Window & typeof globalThis };
    const counts: number[] = [];
    Object.assign(window, { counts });
    app.addEventListener(
      "touchstart",
      ({ target }) => {
        const pressed = (target as Element).closest("[role=button]") as Element;
        let frames = 0;
        const look = () => {
          frames++;
          if (app.getComputedStyle(pressed).opacity === "1") app.requestAnimationFrame(look);
          else counts.push(frames);
        };
        app.requestAnimationFrame(look);
      },
      true,
    );
  });
  for (let time = 0; time < TIMES; time++) {
    await phone.press(button);
    await setTimeout(100);
    await phone.lift();
    await setTimeout(100);
  }
  return phone.page.evaluate(() => (window as unknown as { counts: number[] }).counts);
}
