import { fireAndForget } from "./fireAndForget";
import { promiseDelay } from "./promiseDelay";

/** Runs tasks in order, one at a time, with a pause after each task. */
export class ThrottledTaskScheduler {
  queue: (() => Promise<void>)[] = [];
  isRunning = false;

  constructor(readonly interval = 1) {}

  /** Settles with the task's result or error. */
  scheduleTask<Result>(task: () => Promise<Result>): Promise<Result> {
    return new Promise((resolve, reject) => {
      this.queue.push(async () => {
        try {
          resolve(await task());
        } catch (error) {
          reject(error);
        }
      });
      if (this.isRunning) return;
      this.isRunning = true;
      fireAndForget(this.runQueue());
    });
  }

  async runQueue(): Promise<void> {
    for (let runNextTask = this.queue.shift(); runNextTask; runNextTask = this.queue.shift()) {
      await runNextTask();
      await promiseDelay(this.interval);
    }
    this.isRunning = false;
  }
}
