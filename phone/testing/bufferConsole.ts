import type { RunnerTestCase } from "vitest";

const CONSOLE_METHODS = ["log", "info", "warn", "error"] as const;
/** A test that runs long may say a lot. */
const MAX_BUFFERED_MESSAGES = 200;

const bufferedMessages: (() => void)[] = [];

/** Apps complain of the networks, disks and engines that tests take away from them. */
export function bufferConsole(): void {
  for (const method of CONSOLE_METHODS) {
    const print = console[method];
    console[method] = (...args) => {
      bufferedMessages.push(() => print(...args));
      bufferedMessages.splice(0, bufferedMessages.length - MAX_BUFFERED_MESSAGES);
    };
  }
}

/** News only where a test has failed. */
export function printMessagesOnFailure({ task }: { task: RunnerTestCase }): void {
  const hasFailed = task.result?.state === "fail";
  for (const printMessage of bufferedMessages.splice(0)) if (hasFailed) printMessage();
}
