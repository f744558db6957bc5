import type { RunnerTestCase } from "vitest";

const LEVELS = ["log", "info", "warn", "error"] as const;
/** A test that runs long may say a lot. */
const REMEMBERED = 200;

const said: (() => void)[] = [];

/** Apps complain of the networks, disks and engines that tests take away from them. */
export function quietConsole(): void {
  for (const level of LEVELS) {
    const say = console[level];
    console[level] = (...words) => {
      said.push(() => say(...words));
      said.splice(0, said.length - REMEMBERED);
    };
  }
}

/** News only where a test has failed. */
export function tellOfFailure({ task }: { task: RunnerTestCase }): void {
  const isNews = task.result?.state === "fail";
  for (const say of said.splice(0)) if (isNews) say();
}
