import type { RunnerTestCase } from "vitest";

const CONSOLE_METHODS = ["log", "info", "warn", "error"] as const;
/** Maximum number of messages to print if a test fails. */
const MAX_BUFFERED_MESSAGES = 200;

const bufferedMessages: (() => void)[] = [];

/**
 * Buffers the console output of a test, because the apps log many errors that tests cause on
 * purpose. The output is printed only if the test fails.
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

/** Prints the buffered console output if the test has failed. Discards it otherwise. */
export function printMessagesOnFailure({ task }: { task: RunnerTestCase }): void {
  const hasFailed = task.result?.state === "fail";
  for (const printMessage of bufferedMessages.splice(0)) if (hasFailed) printMessage();
}
