import type { PhoneInBrowser } from "../e2e/PhoneInBrowser";

/** Duration of a frame at 60 frames per second. */
export const FRAME_DURATION_MS = 1000 / 60;

export interface FrameCounts {
  dropped: number;
  total: number;
}

/** Counts the frames that the browser renders during `run`, and how many of them are dropped. */
export async function countFrames(
  phone: PhoneInBrowser,
  run: () => Promise<void>,
): Promise<FrameCounts> {
  await phone.page.evaluate(() => {
    const times: number[] = [];
    const recordFrame = (time: number) => {
      times.push(time);
      if (times[0] !== -1) requestAnimationFrame(recordFrame);
    };
    Object.assign(window, { times });
    requestAnimationFrame(recordFrame);
  });
  await run();
  const times = await phone.page.evaluate(() => {
    const { times } = window as unknown as { times: number[] };
    const recordedTimes = [...times];
    times[0] = -1;
    return recordedTimes;
  });
  const gaps = times.slice(1).map((time, index) => time - (times[index] as number));
  return {
    dropped: gaps.filter((gap) => gap > 1.5 * FRAME_DURATION_MS).length,
    total: gaps.length,
  };
}

export const formatDroppedFramePercentage = ({ dropped, total }: FrameCounts) =>
  `${((100 * dropped) / total).toFixed(1)} %`;
