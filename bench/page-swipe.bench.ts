import { setTimeout } from "node:timers/promises";
import { launchPhone } from "../e2e/PhoneInBrowser";
import { countFrames, FRAME_DURATION_MS, formatDroppedFramePercentage } from "./frames";
import { printResult } from "./report";

const SWIPE_COUNT = 30;
const MOVES_PER_SWIPE = 20;
/** How long the pages keep moving after the touch has ended. */
const SETTLE_DURATION_MS = 250;

/**
 * Measures how many frames are dropped while the user swipes between keyboard pages on a slow
 * device.
 */
export default async function benchmarkPageSwipe(): Promise<void> {
  const phone = await launchPhone();
  await phone.openNote();
  const devtools = await phone.page.context().newCDPSession(phone.page);
  const width = 280;
  const logo = await phone.getKeyCenter("Talvoran");
  // Start the swipe next to the buttons, because a touch that begins on a button doesn't move the
  // pages.
  const start = { x: logo.x + width, y: logo.y + 50 };

  const swipe = async () => {
    await phone.touchDown(start);
    for (let move = 1; move <= MOVES_PER_SWIPE; move++) {
      await phone.touchMove({ x: start.x - (move / MOVES_PER_SWIPE) * 0.8 * width, y: start.y });
      await setTimeout(FRAME_DURATION_MS);
    }
    await phone.touchUp();
    await setTimeout(SETTLE_DURATION_MS);
  };

  await swipe();
  await phone.keyboard.locator('[data-testid="page-1"][aria-selected="true"]').waitFor();
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 4 });
  const idleFrames = await countFrames(phone, () => setTimeout(SWIPE_COUNT * 100));
  const swipeFrames = await countFrames(phone, async () => {
    for (let count = 0; count < SWIPE_COUNT; count++) await swipe();
  });
  printResult("dropped frames while swiping", formatDroppedFramePercentage(swipeFrames), "5 %");
  printResult(
    "dropped frames while nothing moves",
    formatDroppedFramePercentage(idleFrames),
    "none (for comparison)",
  );
  await phone.close();
}
