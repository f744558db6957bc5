import { vi } from "vitest";

/** With fake timers: lets time pass until that has happened, as fast as the computer can. */
export async function passTime<Result>(until: Promise<Result>): Promise<Result> {
  let settled = false;
  const settle = () => {
    settled = true;
  };
  until.then(settle, settle);
  while (!settled) await vi.advanceTimersByTimeAsync(20);
  return until;
}
