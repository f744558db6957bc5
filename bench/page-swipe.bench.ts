import { setTimeout } from "node:timers/promises";
import { startPhone } from "../e2e/PhoneInBrowser";
import { goal } from "./report";

const SWIPES = 30;
const MOVES = 20;
const FRAME = 1000 / 60;
/** How long the page moves on after the finger. */
const SETTLING = 250;

/** Frames that come late while a finger turns the pages, on a slow phone. */
export default async function pageSwipe(): Promise<void> {
  const phone = await startPhone();
  await phone.write();
  const devtools = await phone.page.context().newCDPSession(phone.page);
  const width = 280;
  const logo = await phone.key("Talvoran");
  // Beside the buttons: a finger on one of them holds the pages.
  const start = { x: logo.x + width, y: logo.y + 50 };

  /** How many frames came, and how many places in between stayed empty. */
  const watch = async (run: () => Promise<void>) => {
    await phone.page.evaluate(() => {
      const times: number[] = [];
      const note = (time: number) => {
        times.push(time);
        if (times[0] !== -1) requestAnimationFrame(note);
      };
      Object.assign(window, { times });
      requestAnimationFrame(note);
    });
    await run();
    const times = await phone.page.evaluate(() => {
      const { times } = window as unknown as { times: number[] };
      const seen = [...times];
      times[0] = -1;
      return seen;
    });
    const gaps = times.slice(1).map((time, index) => time - (times[index] as number));
    const late = gaps.filter((gap) => gap > 1.5 * FRAME).length;
    return { late, frames: gaps.length };
  };
  const swipe = async () => {
    await phone.press(start);
    for (let move = 1; move <= MOVES; move++) {
      await phone.slide({ x: start.x - (move / MOVES) * 0.8 * width, y: start.y });
      await setTimeout(FRAME);
    }
    await phone.lift();
    await setTimeout(SETTLING);
  };

  await swipe();
  await phone.keyboard.locator('[data-testid="page-1"][aria-selected="true"]').waitFor();
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  const still = await watch(() => setTimeout(SWIPES * 100));
  const turning = await watch(async () => {
    for (let count = 0; count < SWIPES; count++) await swipe();
  });
  const share = ({ late, frames }: typeof still) => `${((100 * late) / frames).toFixed(1)} in 100`;
  goal("late frames while pages turn", share(turning), "5 in 100");
  goal("the same while nothing moves", share(still), "that");
  await phone.close();
}
