import { setTimeout } from "node:timers/promises";
import { startPhone } from "../e2e/PhoneInBrowser";
import { countFrames, FRAME, lateShare } from "./frames";
import { goal } from "./report";

const SWIPES = 30;
const MOVES = 20;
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
  const still = await countFrames(phone, () => setTimeout(SWIPES * 100));
  const turning = await countFrames(phone, async () => {
    for (let count = 0; count < SWIPES; count++) await swipe();
  });
  goal("late frames while pages turn", lateShare(turning), "5 in 100");
  goal("the same while nothing moves", lateShare(still), "that");
  await phone.close();
}
