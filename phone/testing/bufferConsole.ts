import type { RunnerTestCase } from "vitest";

const CONSOLE_METHODS = ["log", "info", "warn", "error"] as const;
/** How many messages are kept for a test that fails. */
const MAX_BUFFERED_MESSAGES = 200;

const bufferedMessages: (() => void)[] = [];

/**
 * Holds back the console output of a test, because the apps log many errors that tests cause on
 * purpose.
 */
export function bufferConsole(): void {
  for (const method of CONSOLE_METHODS) {
    const print = console[method];
    console[method] = (...args) => {
      bufferedMessages.push(() => print(...args));
      bufferedMessages.splice(0, bufferedMessages.length - MAX_BUFFERED_MESSAGES);
    };
  }
}

/** Prints the console output if the test has failed, and discards it otherwise. */
export function printMessagesOnFailure({ task }: { task: RunnerTestCase }): void {
  const hasFailed = task.result?.state === "fail";
  for (const printMessage of bufferedMessages.splice(0)) if (hasFailed) printMessage();
}
