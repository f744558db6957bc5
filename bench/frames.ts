import type { PhoneInBrowser } from "../e2e/PhoneInBrowser";

/** How long a picture is shown, in milliseconds. */
export const FRAME = 1000 / 60;

export interface Frames {
  late: number;
  all: number;
}

/** How many pictures came while something ran, and after how many of them a place stayed empty. */
export async function countFrames(
  phone: PhoneInBrowser,
  run: () => Promise<void>,
): Promise<Frames> {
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
  return { late: gaps.filter((gap) => gap > 1.5 * FRAME).length, all: gaps.length };
}

export const lateShare = ({ late, all }: Frames) => `${((100 * late) / all).toFixed(1)} in 100`;
